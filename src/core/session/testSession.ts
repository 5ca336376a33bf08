import { apiClient } from '@/core/http/apiClient'
import { keyValueStore } from '@/core/storage/keyValueStore'
import type { createTestServer } from '../../../server/testServer'

let phones = 13_000_000_000

/** In a test: the app asks this server, and somebody is signed in; somebody new each time, unless a phone is named. */
export async function signInTo(server: ReturnType<typeof createTestServer>, phone = String((phones += 1))) {
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn(phone)
  apiClient.setToken(token)
  keyValueStore.write('userId', user.id)
  return user
}
