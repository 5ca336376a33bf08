/** Who asks: tokens that the server signed, and the check before everything that belongs to a user. */
import { randomUUID } from 'node:crypto'
import type { MiddlewareHandler } from 'hono'
import { sign, verify } from 'hono/jwt'
import { accountsOf, type Account } from './accounts/accounts.ts'
import { Refusal } from './http/refusals.ts'
import type { World } from './World.ts'

/** Hono's types for routes behind `requireUser`. */
export interface SignedIn {
  Variables: { userId: string; sessionId: string }
}

interface Session {
  endedAt?: number
}
interface TokenPayload {
  sub: string
  sid: string
  exp: number
  [claim: string]: unknown
}

const TOKEN_SECONDS = 30 * 24 * 3600
/** Signing out sends several requests at once, and the one that ends the session may arrive first. */
export const SESSION_GRACE_MS = 3000

const sessionsOf = (world: World) => world.records.table<Session>('sessions')

export function createToken(world: World, userId: string, sessionId?: string, seconds = TOKEN_SECONDS) {
  const sid = sessionId ?? sessionsOf(world).insert(userId, {}).id
  const now = Math.floor(Date.now() / 1000)
  return sign({ sub: userId, sid, jti: randomUUID(), iat: now, exp: now + seconds }, world.signingKey, 'HS256')
}

export function endSession(world: World, userId: string, sessionId: string) {
  const session = sessionsOf(world).find(userId, sessionId)
  if (session) sessionsOf(world).update(session, { endedAt: Date.now() })
}

/** Ends every session of a user but the given one. */
export function endOtherSessions(world: World, userId: string, sessionId: string) {
  const sessions = sessionsOf(world)
  for (const session of sessions.all(userId)) if (session.id !== sessionId) sessions.remove(session)
}

/** What stays open for long, as a call or the room of a group, asks again and again. */
export function isSignedIn(world: World, { userId, sessionId }: SignedIn['Variables']): boolean {
  const session = sessionsOf(world).find(userId, sessionId)
  // An end far ahead tells of a clock that was set back. The session would live until that has caught up.
  return !!session && !(session.endedAt && Math.abs(Date.now() - session.endedAt) > SESSION_GRACE_MS)
}

async function readToken(world: World, authorization = ''): Promise<TokenPayload> {
  const token = authorization.replace(/^Bearer\s*/i, '')
  if (!token) throw new Refusal(401, '请先登录', 'UNAUTHORIZED')
  try {
    // A clock that is set back would refuse everybody who signed in since: their tokens come from the future.
    return (await verify(token, world.signingKey, { alg: 'HS256', iat: false })) as unknown as TokenPayload
  } catch {
    // Whoever signed in before the data folder was replaced has a token that still looks valid: without a clear word the
    // app keeps the session, and never asks to sign in.
    throw new Refusal(401, '登录已过期，请重新登录', 'TOKEN_REVOKED')
  }
}

/** The user a token speaks of, whether or not it would be let in. */
export const readUserId = (world: World, authorization?: string) =>
  readToken(world, authorization).then(
    ({ sub }) => sub,
    () => undefined,
  )

export async function authenticate(
  world: World,
  authorization?: string,
): Promise<{ account: Account; sessionId: string }> {
  const { sub, sid } = await readToken(world, authorization)
  const account = accountsOf(world).find(sub)
  const isOver = !isSignedIn(world, { userId: sub, sessionId: sid })
  // A device that hears of the end of the account forgets what it kept for it.
  if (!account || (isOver && account.closedAt)) throw new Refusal(401, '账号不存在', 'AUTH_USER_NOT_FOUND')
  if (isOver) throw new Refusal(401, '登录已失效，请重新登录', 'TOKEN_REVOKED')
  return { account, sessionId: sid }
}

export const requireUser =
  (world: World): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    const { account, sessionId } = await authenticate(world, c.req.header('Authorization'))
    c.set('userId', account.id)
    c.set('sessionId', sessionId)
    await next()
  }
