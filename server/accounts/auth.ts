/**
 * Routes for signing in and out, and for the account itself. The first sign-in with a phone number creates the account.
 */
import { Hono } from 'hono'
import { rewardInvite } from '../growth/invites.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { createToken, endOtherSessions, endSession, requireUser, type SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { accountsOf, hashPassword, isPassword, publicAccount, type Account } from './accounts.ts'
import { isPhone, sendSmsCode, useSmsCode } from './smsCodes.ts'

export async function signInAnswer(world: World, account: Account) {
  return { token: await createToken(world, account.id), user: publicAccount(account) }
}

/** Returns the account with a phone number that was confirmed by an SMS code. Creates an account for a new number. */
export function findOrCreateByPhone(world: World, phone: string, inviteCode?: unknown): Account {
  const accounts = accountsOf(world)
  const known = accounts.byPhone(phone)
  if (known) return known
  const account = accounts.create({ phone, invitedBy: readInviter(world, inviteCode) })
  rewardInvite(world, account)
  return account
}

/** Binds a verified phone number to the account. A number can belong to one account only. */
export function bindPhone(world: World, account: Account, phone: string): Account {
  const holder = accountsOf(world).byPhone(phone)
  if (holder && holder.id !== account.id) throw new ApiError(409, '该手机号属于其他账号', 'PHONE_TAKEN')
  return accountsOf(world).update(account, { phone })
}

/**
 * Returns the id of the user who has this invite code, and throws if nobody has it. Call this before `useSmsCode`:
 * otherwise a user who mistypes the invite code would need a new SMS code.
 */
export function readInviter(world: World, inviteCode: unknown): string | undefined {
  if (!inviteCode) return undefined
  const inviter = accountsOf(world).byInviteCode(asText(inviteCode))
  if (!inviter) throw badRequest('邀请码不存在')
  return inviter.id
}

export async function checkPassword(world: World, username: unknown, password: unknown): Promise<Account> {
  const accounts = accountsOf(world)
  const name = asText(username)
  const account = accounts.byPhone(name) ?? accounts.byUsername(name)
  if (!account || !(await isPassword(world, account, password)))
    throw new ApiError(401, '用户名或密码错误', 'INVALID_CREDENTIALS')
  return account
}

function readUsername(world: World, value: unknown, userId?: string): string {
  const username = asText(value).trim()
  if (!username || username.length > 30) throw badRequest('用户名应为 1 到 30 个字')
  // A user name can't be a phone number, because the sign-in with a password accepts both. Even the user's own number
  // is refused: it may belong to somebody else one day.
  if (isPhone(username)) throw badRequest('用户名不能是手机号')
  const holder = accountsOf(world).byUsername(username)
  if (holder && holder.id !== userId) throw new ApiError(409, '用户名已被使用', 'USERNAME_TAKEN')
  return username
}

/** Checks the URL of an avatar. Its length is limited because it is sent with each group message of the user. */
function readAvatar(value: unknown): string {
  const avatar = asText(value)
  if (avatar.length > 2000) throw badRequest('头像地址过长')
  return avatar
}

async function readNewPassword(value: unknown): Promise<string> {
  if (typeof value !== 'string' || value.length < 6) throw badRequest('密码至少 6 位')
  return hashPassword(value)
}

export function smsRoutes(world: World) {
  return new Hono().post('/send', async (c) => {
    sendSmsCode(world, (await readBody(c)).phone)
    return c.json({ message: '验证码已发送' })
  })
}

export function authRoutes(world: World) {
  const accounts = accountsOf(world)
  const me = (id: string) => accounts.find(id)!
  const routes = new Hono<SignedIn>()

  routes.post('/login', async (c) => {
    const { username, password } = await readBody(c)
    return c.json(await signInAnswer(world, await checkPassword(world, username, password)))
  })
  routes.post('/sms/login', async (c) => {
    const { phone, code, inviteCode } = await readBody(c)
    readInviter(world, inviteCode)
    return c.json(await signInAnswer(world, findOrCreateByPhone(world, useSmsCode(world, phone, code), inviteCode)))
  })
  routes.post('/register', async (c) => {
    const body = await readBody(c)
    const password = await readNewPassword(body.password)
    const account = accounts.create({
      username: readUsername(world, body.username),
      password,
      avatar: readAvatar(body.avatar),
      invitedBy: readInviter(world, body.inviteCode),
    })
    rewardInvite(world, account)
    return c.json(await signInAnswer(world, account), 201)
  })

  routes.use(requireUser(world))
  routes.get('/me', (c) => c.json(publicAccount(me(c.var.userId))))
  routes.post('/refresh', async (c) => c.json({ token: await createToken(world, c.var.userId, c.var.sessionId) }))
  routes.post('/logout', (c) => {
    endSession(world, c.var.userId, c.var.sessionId)
    return c.json({ message: 'ok' }, 200, { 'Clear-Site-Data': '"cache"' })
  })
  routes.put('/username', async (c) => {
    const username = readUsername(world, (await readBody(c)).username, c.var.userId)
    return c.json(publicAccount(accounts.update(me(c.var.userId), { username })))
  })
  routes.put('/password', async (c) => {
    const { currentPassword, newPassword } = await readBody(c)
    const password = await readNewPassword(newPassword)
    const account = me(c.var.userId)
    if (account.password && !(await isPassword(world, account, currentPassword))) throw badRequest('当前密码不正确')
    accounts.update(account, { password })
    // If the account had no password before, nobody can have signed in with a stolen one. So the other devices stay
    // signed in.
    if (account.password) endOtherSessions(world, account.id, c.var.sessionId)
    return c.json({ message: '密码已更新' })
  })
  routes.post('/bind-phone', async (c) => {
    const body = await readBody(c)
    const phone = useSmsCode(world, body.phone, body.code)
    return c.json(publicAccount(bindPhone(world, me(c.var.userId), phone)))
  })
  routes.delete('/unbind-phone', (c) => {
    const account = me(c.var.userId)
    if (!account.password && !account.wechatId) throw badRequest('请先设置密码或绑定微信，否则将无法登录')
    return c.json(publicAccount(accounts.update(account, { phone: null })))
  })
  return routes
}
