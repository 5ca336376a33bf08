import { getApiBaseUrl } from '@/core/platform/apiHost'

const ANSWER_LIMIT_MS = 10_000

/** Refuses plain HTTP, because an attacker could replace the code on its way. Development builds accept it. */
export function requireSecureAddress(address: string): string {
  if (new URL(address).protocol !== 'https:' && !import.meta.env.DEV) throw new Error('更新地址不安全')
  return address
}

/**
 * The server's answer about updates, or null if there is none. Uses `fetch` instead of the API client, because the
 * request needs no session and must not send one.
 */
export async function askUpdateServer(pathAndQuery: string): Promise<unknown> {
  const request = new AbortController()
  const timer = setTimeout(() => request.abort(), ANSWER_LIMIT_MS)
  try {
    const address = requireSecureAddress(getApiBaseUrl() + pathAndQuery)
    const answer = await fetch(address, { cache: 'no-store', signal: request.signal })
    if (answer.status === 204 || answer.status === 304) return null
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    return await answer.json()
  } finally {
    clearTimeout(timer)
  }
}
