import { mapChatRoute } from '@/core/navigation/chatLinks'
import { toInAppPath } from '@/core/navigation/inAppPath'

/**
 * The page that opens after a sign-in. Anyone can write `next` into a link, so it must not lead out of the app, or back
 * to the login page.
 */
export function safeNextPath(next: string | null): string {
  const path = next?.startsWith('/') && !next.includes('\\') ? toInAppPath(next) : null
  return path && !/^\/login(?=$|[/?#])/.test(path) ? mapChatRoute(path) : '/'
}
