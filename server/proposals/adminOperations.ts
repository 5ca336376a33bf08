/** Administrative operations that 小汐 prepares. An administrator confirms them with a password or a fingerprint. */
import { createPublicKey, randomBytes, verify } from 'node:crypto'
import { Hono } from 'hono'
import { accountsOf, isPassword, type Account } from '../accounts/accounts.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import type { Operation } from './proposals.ts'

/**
 * Starts as pending and is decided at most once, because `findOpen` accepts no other status.
 * `report` is filled in on confirmation, and `challenge` exists only between its request and the
 * first signature sent for it.
 */
interface AdminOperation {
  status: 'pending' | 'confirmed' | 'rejected' | 'expired'
  expiresAt: string
  operations: Operation[]
  report?: string
  challenge?: { id: string; text: string }
}
interface Verification {
  password: string
  publicKey: string
  signature: string
  challengeId: string
}

const VALID_MS = 10 * 60_000

const operationsOf = (world: World) => world.records.table<AdminOperation>('adminOperations')
/** The public keys of the phones on which an administrator can confirm with a fingerprint. */
const keysOf = (world: World) => world.records.table<{ publicKey: string }>('adminKeys')

/**
 * Returns the id of the new operation. The account must exist, as its username is copied into the
 * payload. `operations` only describes what will happen: the confirm route doesn't read it and
 * replaces the invite code in any case, so the two must be changed together.
 */
export const createAdminOperation = (world: World, userId: string): string =>
  operationsOf(world).insert(userId, {
    status: 'pending',
    expiresAt: new Date(Date.now() + VALID_MS).toISOString(),
    operations: [
      {
        type: 'admin_assistant_operation',
        summary: '更换邀请码',
        payload: { 账号: accountsOf(world).find(userId)!.username, 原因: '旧的邀请码已经公开' },
      },
    ],
  }).id

export function adminOperationRoutes(world: World) {
  const accounts = accountsOf(world)
  const table = operationsOf(world)
  const routes = new Hono<SignedIn & { Variables: { admin: Account } }>()
  // Must be registered before the routes, because Hono runs handlers in the order of registration.
  // The account is looked up for each request, so a lost role counts from the next request on.
  routes.use(async (c, next) => {
    const admin = accounts.find(c.var.userId)
    if (admin?.role !== 'super_admin' || admin.status !== 'active') throw new ApiError(403, '没有权限', 'FORBIDDEN')
    c.set('admin', admin)
    await next()
  })
  // No timer ends an operation. One that is still pending when its time is up becomes expired the
  // next time it is looked up, whether to show it or to decide it.
  const find = (userId: string, id: string) => {
    const operation = findOwn(table, userId, id, '操作')
    const isOver = operation.status === 'pending' && Date.parse(operation.expiresAt) <= Date.now()
    return isOver ? table.update(operation, { status: 'expired' }) : operation
  }
  const findOpen = (userId: string, id: string) => {
    const operation = find(userId, id)
    if (operation.status !== 'pending') throw new ApiError(409, '这个操作已经处理过了', 'ALREADY_DECIDED')
    return operation
  }

  routes.get('/operations/:id', (c) => {
    const { challenge: _, ...proposal } = find(c.var.userId, c.req.param('id'))
    return c.json({ proposal, fingerprintEnabled: keysOf(world).all(c.var.userId).length > 0 })
  })
  routes.get('/results/:id', (c) => {
    const { report } = find(c.var.userId, c.req.param('id'))
    return c.json({ message: report ?? '还没有结果' })
  })
  routes.post('/operations/:id/challenge', (c) => {
    const operation = findOpen(c.var.userId, c.req.param('id'))
    // A new challenge replaces the previous one, so only the latest id is accepted. The phone
    // signs the characters of the base64 text, not the bytes that they encode.
    const challenge = { id: randomBytes(12).toString('hex'), text: randomBytes(32).toString('base64') }
    table.update(operation, { challenge })
    return c.json({ challengeId: challenge.id, challenge: challenge.text })
  })
  routes.post('/operations/:id/confirm', async (c) => {
    const { userId, admin } = c.var
    const { password, publicKey, signature, challengeId } = await readBody<Verification>(c)
    // A wrong password ends the request here, even if a signature was sent with it, and leaves the
    // challenge unused.
    if (password !== undefined && !(await isPassword(world, admin, password)))
      throw new ApiError(403, '密码不正确', 'WRONG_PASSWORD')
    // The operation is only loaded now, because it may have been cancelled while the password was being checked.
    const operation = findOpen(userId, c.req.param('id'))
    if (signature !== undefined) {
      // The challenge is removed before the signature is checked, so a failed attempt uses it up
      // as well and the phone has to request another.
      const { challenge } = operation
      // Each challenge can be used only once.
      table.update(operation, { challenge: undefined })
      // Without a password, only keys stored earlier count. With one, the phone is being
      // registered: the signature must match the key that it sends, which shows that it holds the
      // private half, and the key is then stored.
      const keys =
        password === undefined
          ? keysOf(world)
              .all(userId)
              .map((key) => key.publicKey)
          : [asText(publicKey)]
      const isRight = challenge?.id === challengeId && keys.some((key) => isSignedBy(key, challenge!.text, signature))
      if (!isRight) throw new ApiError(403, '指纹验证没有通过', 'WRONG_SIGNATURE')
      if (password !== undefined) keysOf(world).insert(userId, { publicKey: asText(publicKey) })
    } else if (password === undefined) throw badRequest('请先验证身份')
    // There is no `await` from `findOpen` to the change of status, so two confirmations at the
    // same time can't both pass. The code has 8 characters, two for each byte.
    const inviteCode = randomBytes(4).toString('hex').toUpperCase()
    accounts.update(admin, { inviteCode })
    const report = `邀请码已换成 ${inviteCode}`
    table.update(operation, { status: 'confirmed', report })
    return c.json({ message: report })
  })
  routes.post('/operations/:id/reject', (c) => {
    table.update(findOpen(c.var.userId, c.req.param('id')), { status: 'rejected' })
    return c.json({ message: '已取消操作' })
  })
  return routes
}

/**
 * The key is base64 of a DER structure. A malformed key makes `createPublicKey` throw; this counts
 * as a wrong signature, so that the remaining keys are still tried.
 */
function isSignedBy(publicKey: string, text: string, signature: string): boolean {
  try {
    const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' })
    return verify('sha256', Buffer.from(text), key, Buffer.from(signature, 'base64'))
  } catch {
    return false
  }
}
