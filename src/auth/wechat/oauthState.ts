/**
 * A sign-in that comes back from WeChat counts only with the word that this tab sent along. Without it,
 * a stranger's link would sign the user into their account, or tie their WeChat to the user's.
 */
const KEY = 'wechat_oauth_state'

export const REFUSED = '授权失败，请重试'

function keep(state: string): string {
  sessionStorage.setItem(KEY, state)
  return state
}

export function createOAuthState(): string {
  const numbers = [...crypto.getRandomValues(new Uint8Array(13))]
  return keep(numbers.map((number) => (number % 36).toString(36)).join(''))
}

/** Remembers the word in the address that the server made; gives one to an address without. */
export function keepOAuthState(address: string): string {
  const url = new URL(address, location.href)
  const state = url.searchParams.get('state')
  if (state) keep(state)
  else url.searchParams.set('state', createOAuthState())
  return url.href
}

/** Each word counts once. */
export function takeOAuthState(state: string | null): boolean {
  const kept = sessionStorage.getItem(KEY)
  sessionStorage.removeItem(KEY)
  return Boolean(kept) && state === kept
}
