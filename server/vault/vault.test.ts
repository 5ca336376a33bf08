import { generateKeyPairSync, sign } from 'node:crypto'
import { accountsOf, hashPassword } from '../accounts/accounts.ts'
import { mediaOf } from '../media.ts'
import { createTestServer } from '../testServer.ts'

const CODE = 'AAAA-'.repeat(12) + 'AAA0'
const OTHER_CODE = 'BBBB-'.repeat(12) + 'BBB0'
const envelope = (name: string) => ({ v: 1, salt: 'c2FsdA==', wrappedMk: name })

interface Body {
  token: string
  [field: string]: unknown
}

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  accountsOf(server.world).update(server.account(user.id)!, { password: await hashPassword('Password1') })
  const callAs =
    (login: string, device = 'phone-a') =>
    async (method: string, path: string, body?: unknown, vaultToken = '') => {
      const response = await server.fetch(`/api/privacy/vault${path}`, {
        method,
        body: body === undefined ? undefined : JSON.stringify(body),
        headers: { Authorization: `Bearer ${login}`, 'X-Vault-Token': vaultToken, 'X-Device-Id': device },
      })
      const data = (await response.json()) as Body & { error?: { code: string } }
      return { status: response.status, code: data.error?.code, data }
    }
  const call = callAs(token)
  const setUp = async () => {
    const { data } = await call('POST', '/unlock', { accountPassword: 'Password1' })
    const secrets = { keyEnvelope: envelope('k1'), recoveryEnvelope: envelope('r1'), recoveryCode: CODE }
    expect((await call('POST', '/setup', { passcode: '123456', ...secrets })).status).toBe(201)
    return data.token
  }
  return { server, user, token, call, callAs, setUp }
}

test('the space can only be set up with the login password, and only once', async () => {
  const { call, setUp } = await start()
  const secrets = { keyEnvelope: envelope('k'), recoveryEnvelope: envelope('r'), recoveryCode: CODE }
  expect((await call('POST', '/setup', { passcode: '123456', ...secrets })).code).toBe('VAULT_LOCKED')
  await setUp()
  expect((await call('POST', '/setup', { passcode: '654321', ...secrets })).code).toBe('VAULT_EXISTS')
  expect((await call('GET', '/status')).data).toMatchObject({ enabled: true, methods: ['passcode'] })
  expect((await call('POST', '/unlock', { accountPassword: 'Password1' })).code).toBe('VAULT_METHOD_CHANGED')
  expect((await call('POST', '/unlock', { passcode: '123456' })).data.keyEnvelope).toEqual(envelope('k1'))
})

test('after five wrong PINs the right one is refused for a while, but the recovery code still works', async () => {
  const { call, setUp } = await start()
  await setUp()
  for (let wrong = 0; wrong < 5; wrong += 1)
    expect((await call('POST', '/unlock', { passcode: '000000' })).status).toBe(400)
  expect((await call('POST', '/unlock', { passcode: '123456' })).status).toBe(429)
  const typed = CODE.toLowerCase().replace(/-/g, ' ').replace('0', 'o')
  expect((await call('POST', '/recovery/unwrap', { code: typed })).data.recoveryEnvelope).toEqual(envelope('r1'))
})

test('a key envelope can only be replaced together with its secret', async () => {
  const { call, setUp } = await start()
  const token = await setUp()
  await call('POST', '/keys/rewrap', { pattern: '0-1-2-5', keyEnvelope: envelope('k2') }, token)
  // Another device creates a new recovery code, and also sends the key envelope of the old PIN. The server must not
  // store that envelope. Otherwise the pattern, which has replaced the PIN, couldn't decrypt the key any more.
  const renewed = { keyEnvelope: envelope('k1'), recoveryEnvelope: envelope('r2'), recoveryCode: OTHER_CODE }
  await call('POST', '/keys/rewrap', renewed, token)

  expect((await call('POST', '/unlock', { passcode: '123456' })).code).toBe('VAULT_METHOD_CHANGED')
  expect((await call('POST', '/unlock', { pattern: '0-1-2-5' })).data.keyEnvelope).toEqual(envelope('k2'))
  expect((await call('POST', '/recovery/unwrap', { code: CODE })).status).toBe(400)
  expect((await call('POST', '/recovery/unwrap', { code: OTHER_CODE })).data.recoveryEnvelope).toEqual(envelope('r2'))
  expect((await call('POST', '/keys/rewrap', { keyEnvelope: envelope('k3') }, token)).status).toBe(400)
})

test('a token opens the space of one user, for one session, for half an hour', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { server, call, callAs, setUp } = await start()
  const token = await setUp()
  expect((await call('GET', '/keys', undefined, token)).status).toBe(200)
  for (const phone of ['13800000000', '13900000000']) {
    const { token: login } = await server.signIn(phone)
    expect((await callAs(login)('GET', '/keys', undefined, token)).code).toBe('VAULT_LOCKED')
  }
  vi.setSystemTime(Date.now() + 1_800_000)
  expect((await call('GET', '/keys', undefined, token)).code).toBe('VAULT_LOCKED')
  vi.useRealTimers()
})

test('a new PIN locks the space on the other devices', async () => {
  const { server, call, callAs, setUp } = await start()
  const here = await setUp()
  const callThere = callAs((await server.signIn()).token)
  const there = (await callThere('POST', '/unlock', { passcode: '123456' })).data.token
  const change = { passcode: '654321', keyEnvelope: envelope('k2') }
  expect((await call('POST', '/keys/rewrap', change, here)).status).toBe(200)
  expect((await callThere('POST', '/keys/rewrap', change, there)).code).toBe('VAULT_LOCKED')
  expect((await call('GET', '/keys', undefined, here)).status).toBe(200)
})

test('a fingerprint opens the space on its own phone, and each proof works once within a minute', async () => {
  const { call, callAs, token: login, setUp } = await start()
  const token = await setUp()
  const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const pem = publicKey.export({ type: 'spki', format: 'pem' })
  const proofAt = (time: number) => `${time}.${sign('sha256', Buffer.from(`${time}`), privateKey).toString('base64')}`
  const prove = (biometricToken: string, as = call) =>
    as('POST', '/unlock/biometric', { biometricToken, deviceId: 'wrap-a' })

  expect((await call('POST', '/biometric', { enabled: true, publicKey: pem })).code).toBe('VAULT_LOCKED')
  await call('POST', '/biometric', { enabled: true, publicKey: pem }, token)
  await call('POST', '/device-keys', { deviceId: 'wrap-a', publicKey: 'p', wrappedMk: 'wrapped for a' }, token)
  const otherPhone = callAs(login, 'phone-b')
  expect((await otherPhone('GET', '/status')).data).toMatchObject({ biometricEnabled: false, hasBiometricKey: false })

  const proof = proofAt(Date.now())
  expect((await prove(proof, otherPhone)).status).toBe(400)
  expect((await prove(proof)).data.deviceWrappedMk).toBe('wrapped for a')
  expect((await prove(proof)).status).toBe(400)
  expect((await prove(proofAt(Date.now() - 61_000))).status).toBe(400)
  expect((await prove(`${Date.now() + 1000}.${proof.split('.')[1]}`)).status).toBe(400)
})

test('a space with files can only be closed by deleting them, and then the login password opens a new one', async () => {
  const { server, user, call, setUp } = await start()
  const token = await setUp()
  const file = { filename: 'a.jpg', size: 1, mimeType: 'image/jpeg', type: 'image', privacy: true }
  const { id } = mediaOf(server.world).insert(user.id, file)
  await server.world.files.write(id, new Uint8Array(1))

  expect((await call('POST', '/disable', undefined, token)).code).toBe('VAULT_NOT_EMPTY')
  expect((await call('POST', '/disable/purge', {}, token)).status).toBe(400)
  const { data } = await call('POST', '/disable/purge', { confirm: 'DELETE_ALL_PRIVATE_FILES' }, token)
  expect(data.deletedFiles).toBe(1)
  expect(await server.world.files.read(id)).toBeUndefined()
  expect((await call('GET', '/keys', undefined, token)).code).toBe('VAULT_LOCKED')
  expect((await call('GET', '/status')).data).toMatchObject({ enabled: false, methods: [], privacyFileCount: 0 })
  expect((await call('POST', '/unlock', { accountPassword: 'Password1' })).data.keyEnvelope).toBeUndefined()
})

test('closing an empty space deletes its folders, because nobody could read their names any more', async () => {
  const { server, user, call, setUp } = await start()
  const token = await setUp()
  expect((await call('POST', '/folders', { name: '密文', parentId: null }, token)).status).toBe(201)
  expect((await call('POST', '/disable', undefined, token)).status).toBe(200)
  expect(server.records('vaultFolders', user.id)).toEqual([])
})

test('the server stores and prints none of the secrets that it receives', async () => {
  const { server, user, setUp } = await start()
  const printed = vi.spyOn(server.world, 'print')
  const token = await setUp()
  const kept = JSON.stringify([server.records('vaults', user.id), printed.mock.calls])
  for (const secret of ['123456', CODE, CODE.replace(/-/g, ''), token]) expect(kept).not.toContain(secret)
})
