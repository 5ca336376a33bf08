/** Checks the secrets that unlock a private space. They are never printed, and only stored as hashes. */
import { createPublicKey, verify } from 'node:crypto'
import { accountsOf, hashPassword, isHashOf, isPassword } from '../accounts/accounts.ts'
import { limitAttempts, resetAttempts } from '../accounts/attemptLimit.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { vaultsOf, type KeyEnvelope, type Vault, type VaultDevice } from './vaults.ts'

const TRIES = 5
const PROOF_MS = 60_000

const METHODS = {
  passcode: { name: '数字密码', shape: /^\d{6}$/ },
  pattern: { name: '图形密码', shape: /^[0-8](-[0-8]){3,8}$/ },
}

export async function readNewSecret(body: Fields): Promise<Pick<Vault, 'method' | 'secret'>> {
  const method = body.pattern === undefined ? 'passcode' : 'pattern'
  const secret = asText(body[method])
  if (!METHODS[method].shape.test(secret)) throw badRequest(`${METHODS[method].name}格式不正确`)
  return { method, secret: await hashPassword(secret) }
}

export function readEnvelope(value: unknown): KeyEnvelope {
  const envelope = value as KeyEnvelope | undefined
  if (!asText(envelope?.salt) || !asText(envelope?.wrappedMk)) throw badRequest('主密钥信封格式不正确')
  return envelope!
}

export async function readRecoveryCode(value: unknown): Promise<string> {
  const code = plainCode(value)
  if (code.length !== 52) throw badRequest('恢复码格式不正确')
  return hashPassword(code)
}

/** Corrects a typed recovery code, which may have lower case, spaces, and letters that look like digits. */
const plainCode = (value: unknown): string =>
  asText(value)
    .toUpperCase()
    .replace(/[^A-Z\d]/g, '')
    .replace(/O/g, '0')
    .replace(/[IL]/g, '1')

/** Throws unless the body contains the secret that unlocks the space. Before the set-up this is the login password. */
export async function checkSecret(world: World, userId: string, vault: Vault | undefined, body: Fields) {
  const check = async (isRight: () => Promise<boolean>, name: string) => {
    if (!(await limitAttempts(world, `vault ${userId}`, TRIES, isRight))) throw badRequest(`${name}不正确，请重试`)
  }
  if (vault) {
    const { name } = METHODS[vault.method]
    if (body[vault.method] === undefined) throw new ApiError(409, `解锁方式已改为${name}`, 'VAULT_METHOD_CHANGED')
    await check(() => isHashOf(vault.secret, asText(body[vault.method])), name)
    // Another device may have changed the secret in the meantime, to lock out somebody who knows the old one. So the
    // old one is refused, although it was right when the check began.
    if (vaultsOf(world).find(userId)?.secret !== vault.secret) throw badRequest(`${name}不正确，请重试`)
    return
  }
  if (body.accountPassword === undefined)
    throw new ApiError(409, '隐私空间还没有自己的密码，请用登录密码解锁', 'VAULT_METHOD_CHANGED')
  const account = accountsOf(world).find(userId)!
  if (!account.password) throw badRequest('还没有设置登录密码')
  await check(() => isPassword(world, account, body.accountPassword), '登录密码')
}

/** Call this after a change of the secret: wrong tries of the old one don't count for the new one. */
export const resetSecretAttempts = (world: World, userId: string): void => resetAttempts(world, `vault ${userId}`)

export async function checkRecoveryCode(world: World, userId: string, vault: Vault | undefined, code: unknown) {
  // Wrong recovery codes are counted separately from wrong PINs: after too many wrong PINs, the user needs the recovery
  // code.
  const isRight = await limitAttempts(world, `vault recovery ${userId}`, TRIES, () =>
    isHashOf(vault?.recovery, plainCode(code)),
  )
  if (!isRight) throw badRequest('恢复码不正确，请重试')
}

export function readSigningKey(value: unknown): string {
  try {
    createPublicKey(asText(value))
  } catch {
    throw badRequest('指纹公钥无效')
  }
  return asText(value)
}

/**
 * A fingerprint proof is "time.signature": the time in milliseconds, signed by the phone. Returns that time. A proof is
 * valid for a minute, and must be newer than the last one.
 */
export function checkProof(device: VaultDevice | undefined, proof: unknown): number {
  const [time = '', signature = ''] = asText(proof).split('.')
  const signedAt = Number(time)
  const isFresh = !!device && signedAt > device.lastProofAt && Math.abs(Date.now() - signedAt) <= PROOF_MS
  if (!isFresh || !verify('sha256', Buffer.from(time), device.signingKey, Buffer.from(signature, 'base64')))
    throw badRequest('生物识别凭证校验失败')
  return signedAt
}
