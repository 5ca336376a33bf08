/**
 * A sign-in that failed at WeChat ends where it began, with the reason in the address. Only a reason that this tab has
 * put there is shown: any other link could speak to the user in the app's name.
 */
import { userTabStore } from '@/core/session/userStore'
import { REFUSED } from './oauthState'

const KEY = 'wechat_oauth_error'

/** The page with what it has to tell. */
export function errorRoute(page: string, text: string): string {
  userTabStore.write(KEY, text)
  return `${page}?error=${encodeURIComponent(text)}`
}

/** Empty when the address tells of none. */
export function readReturnedError(search: string): string {
  const text = new URLSearchParams(search).get('error') ?? ''
  return text && text !== userTabStore.read(KEY) ? REFUSED : text
}
