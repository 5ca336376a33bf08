import { getApiBaseUrl } from '@/core/platform/apiHost'

const ANSWER_LIMIT_MS = 10_000

/** Code that came over an open line could be a stranger's. Only a developer's own build takes it. */
export function requireSecureAddress(address: string): string {
  if (new URL(address).protocol !== 'https:' && !import.meta.env.DEV) throw new Error('更新地址不安全')
  return address
}

/**
 * What the server has on offer, null when that is nothing. It goes past the REST client: it needs no
 * session, and none is sent along.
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
