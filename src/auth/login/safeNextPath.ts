import { mapChatRoute } from '@/core/navigation/chatLinks'
import { toInAppPath } from '@/core/navigation/inAppPath'

/** Where a sign-in leads on. The address may come from anyone, so it never leads out of the app, nor back here. */
export function safeNextPath(next: string | null): string {
  const path = next?.startsWith('/') && !next.includes('\\') ? toInAppPath(next) : null
  return path && !/^\/login(?=$|[/?#])/.test(path) ? mapChatRoute(path) : '/'
}
