import { apiClient } from '@/core/http/apiClient'
import { keyValueStore } from '@/core/storage/keyValueStore'
import type { createTestServer } from '../../../server/testServer'

let phones = 13_000_000_000

/** For tests: connects the app to this server and signs in a user, a new one each time unless `phone` is given. */
export async function signInTo(server: ReturnType<typeof createTestServer>, phone = String((phones += 1))) {
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn(phone)
  apiClient.setToken(token)
  keyValueStore.write('userId', user.id)
  return user
}
