/**
 * A response from WeChat is accepted only with the `state` that this tab has sent. Otherwise an attacker's link could
 * sign the user in to the attacker's account, or bind the attacker's WeChat to the user's account.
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

/** Remembers the `state` in a URL from the server, or adds one to a URL without it. */
export function keepOAuthState(address: string): string {
  const url = new URL(address, location.href)
  const state = url.searchParams.get('state')
  if (state) keep(state)
  else url.searchParams.set('state', createOAuthState())
  return url.href
}

/** Whether `state` is the one that was kept. Each is accepted only once. */
export function takeOAuthState(state: string | null): boolean {
  const kept = sessionStorage.getItem(KEY)
  sessionStorage.removeItem(KEY)
  return Boolean(kept) && state === kept
}
