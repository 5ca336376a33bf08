/**
 * After a failed WeChat sign-in, the user returns to the page where it began, with the reason in the URL. Only a reason
 * that this tab has put there is shown, as anyone could write a text into a link.
 */
import { userTabStore } from '@/core/session/userStore'
import { REFUSED } from './oauthState'

const KEY = 'wechat_oauth_error'

/** The URL of the page, with the error that it has to show. */
export function errorRoute(page: string, text: string): string {
  userTabStore.write(KEY, text)
  return `${page}?error=${encodeURIComponent(text)}`
}

/** The error in the URL; empty if there is none. */
export function readReturnedError(search: string): string {
  const text = new URLSearchParams(search).get('error') ?? ''
  return text && text !== userTabStore.read(KEY) ? REFUSED : text
}
