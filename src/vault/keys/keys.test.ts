import { unwrapMasterKey, wrapMasterKey } from './masterKeyEnvelope'
import { generateRecoveryCode, unwrapMasterKeyWithRecoveryCode, wrapMasterKeyWithRecoveryCode } from './recoveryCode'
import {
  clearVaultMasterKey,
  getVaultMasterKeyBytes,
  hasVaultMasterKey,
  setVaultMasterKey,
} from './VaultMasterKeyHolder'

const KEY = Uint8Array.from({ length: 32 }, (_, index) => index)
const CODE = '000G-40R4-0M30-E209-185G-R38E-1W81-24GK-2GAH-C5RR-34D1-P70X-3RFG'

/** Replaces the random bytes by 0, 1, 2 and so on. */
const countUp = () =>
  vi.spyOn(crypto, 'getRandomValues').mockImplementation((array) => {
    const bytes = array as unknown as Uint8Array
    bytes.forEach((_, index) => (bytes[index] = index))
    return array
  })

afterEach(() => vi.restoreAllMocks())

test('the formats of envelope and recovery code never change, because existing data depends on them', async () => {
  countUp()
  expect(generateRecoveryCode()).toBe(CODE)
  expect(await wrapMasterKey(KEY, '123456')).toEqual({
    v: 1,
    kdf: 'PBKDF2-SHA256',
    iterations: 600_000,
    salt: 'AAECAwQFBgcICQoLDA0ODw==',
    wrappedMk: 'AAECAwQFBgcICQoLQAtMB0uu41BVhMNEKfAkcKUSpsaoxiWihkYYiKQ77+Rj0FjWqy9MDRLhh4Zb5cSN',
  })
})

test('an envelope opens only with its own secret, even if it lacks the number of iterations', async () => {
  const envelope = await wrapMasterKey(KEY, '0-1-2-5')
  expect(await unwrapMasterKey({ ...envelope, iterations: 0 }, '0-1-2-5')).toEqual(KEY)
  await expect(unwrapMasterKey(envelope, '0-1-2-4')).rejects.toThrow('主密钥解包失败（密码错误或信封损坏）')
  await expect(unwrapMasterKey({ ...envelope, wrappedMk: 'AAEC' }, '')).rejects.toThrow('主密钥信封格式不正确')
})

test('a recovery code works in lower case, with spaces and with similar letters', async () => {
  const envelope = await wrapMasterKeyWithRecoveryCode(KEY, CODE)
  const typed = CODE.toLowerCase().replace(/-/g, ' ').replace(/0/g, 'o').replace(/1/g, 'l')
  expect(await unwrapMasterKeyWithRecoveryCode(envelope, typed)).toEqual(KEY)
  await expect(unwrapMasterKeyWithRecoveryCode(envelope, '')).rejects.toThrow('主密钥解包失败')
})

test('locking overwrites all bytes of the key, even while the key is being imported', async () => {
  const kept: Uint8Array[] = []
  const importKey = crypto.subtle.importKey.bind(crypto.subtle)
  vi.spyOn(crypto.subtle, 'importKey').mockImplementation(((...given: Parameters<typeof importKey>) => {
    kept.push(given[1] as unknown as Uint8Array)
    return importKey(...given)
  }) as typeof importKey)

  await setVaultMasterKey(KEY)
  expect(getVaultMasterKeyBytes()).toEqual(KEY)
  clearVaultMasterKey()
  const taking = setVaultMasterKey(KEY)
  clearVaultMasterKey()
  await taking
  expect(hasVaultMasterKey()).toBe(false)
  expect(() => getVaultMasterKeyBytes()).toThrow('隐私空间未解锁或密钥已清除，请重新解锁')
  expect(kept.map((bytes) => Math.max(...bytes))).toEqual([0, 0])
})
