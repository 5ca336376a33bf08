import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { createRequestKey } from '@/core/storage/requestKey'
import { AuthApi } from '@/services/AuthApi'
import { UsersApi } from '@/services/UsersApi'
import { testThemeSpec } from '@/shell/theme/testTheme'
import { peekSmsCode } from '../../server/accounts/smsCodes'
import { createTestServer } from '../../server/testServer'
import { exportApi } from './export/exportApi'
import { feedbackApi } from './feedback/feedbackApi'
import { saveIconVersion } from './theme/iconDraft'

let server: ReturnType<typeof createTestServer>
let userId: string

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  userId = (await signInTo(server)).id
})

const FEEDBACK = { type: 'bug' as const, content: '日记打不开了', imageFileIds: [], appVersion: '1', platform: 'web' }
const PHONE = '13712345678'

/**
 * Requests that can't simply be repeated after a lost response: the SMS code or the old password is no longer valid, or
 * the server would create a second record.
 */
const WRITES: [string, string, () => Promise<unknown>, () => unknown][] = [
  [
    'a new password',
    'PUT /auth/password',
    () => AuthApi.updatePassword({ currentPassword: 'Abcdefg1', newPassword: 'Abcdefg2' }),
    () => undefined,
  ],
  [
    'a phone',
    'POST /auth/bind-phone',
    async () => AuthApi.bindPhone({ phone: PHONE, code: peekSmsCode(server.world, PHONE)! }),
    () => server.account(userId)?.phone,
  ],
  ['a feedback', 'POST /feedback', () => feedbackApi.send(FEEDBACK), () => server.records('feedback', userId).length],
  [
    'an export',
    'POST /export',
    () => exportApi.create({ types: ['todo'] }),
    () => server.records('exports', userId).length,
  ],
]

test.each(WRITES)('%s succeeds if only the response is lost, and fails if the request is lost', async (...row) => {
  const [, call, write, result] = row
  const [method, path] = call.split(' ') as [string, string]
  await AuthApi.updatePassword({ currentPassword: '', newPassword: 'Abcdefg1' })
  await AuthApi.unbindPhone()
  await server.fetch('/api/sms/send', { method: 'POST', body: JSON.stringify({ phone: PHONE }) })
  const before = result()
  server.fail({ path, method, drop: true, times: 1 })
  await expect(write()).rejects.toThrow()
  expect(result()).toEqual(before)
  server.fail({ path, method, drop: true, applied: true, times: 1 })
  await write()
  if (before === 0) expect(result()).toBe(1)
})

test('feedback that never reached the server is reported as failed, even if the same text was sent before', async () => {
  await feedbackApi.send(FEEDBACK)
  server.fail({ path: '/feedback', method: 'POST', drop: true, times: 1 })
  await expect(feedbackApi.send({ ...FEEDBACK, type: 'suggestion' })).rejects.toThrow()
})

test('if the response to an account deletion is lost, the app checks whether the account still exists', async () => {
  await AuthApi.updatePassword({ currentPassword: '', newPassword: 'Abcdefg1' })
  const { phone } = server.account(userId)!
  const remove = () => UsersApi.requestDeletion({ accountName: phone!, password: 'Abcdefg1' })
  server.fail({ path: '/users/me/delete-request', drop: true })
  await expect(remove()).rejects.toThrow('Failed to fetch')
  const silent = server.fail({ path: '/auth/me', drop: true })
  await expect(remove()).rejects.toThrow('账号可能已经注销')
  silent()
  server.dispose()
  const other = await server.signIn(phone!)
  server.fail({ path: '/users/me/delete-request', drop: true, applied: true })
  await remove()
  apiClient.setToken(other.token)
  // Other devices can no longer use the deleted account.
  await expect(AuthApi.getMe()).rejects.toMatchObject({ code: 'AUTH_USER_NOT_FOUND' })
})

test('retrying to save icons after a lost response creates only one version', async () => {
  const theme = { id: 'x', name: '海', spec: testThemeSpec(), assets: [], userId }
  server.fail({ path: '/users/me/themes', method: 'POST', drop: true, applied: true, times: 2 })
  const keyFor = createRequestKey()
  const icons = { goal: 'f1' }
  await expect(saveIconVersion(theme, icons, keyFor(icons))).rejects.toThrow()
  await saveIconVersion(theme, icons, keyFor(icons))
  expect(server.records('themes', userId)).toHaveLength(1)
})
