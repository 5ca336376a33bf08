/** Sessions, their signed tokens, and the middleware that requires a sign-in. */
import { randomUUID } from 'node:crypto'
import type { MiddlewareHandler } from 'hono'
import { sign, verify } from 'hono/jwt'
import { accountsOf, type Account } from './accounts/accounts.ts'
import { ApiError } from './http/errors.ts'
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
/**
 * The app sends several requests at once when it signs out. Those that arrive after the one that ends the session must
 * still work.
 */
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

/**
 * Long-lived connections, such as a call or the room of a group, must check this again and again: the session may end
 * meanwhile.
 */
export function isSignedIn(world: World, { userId, sessionId }: SignedIn['Variables']): boolean {
  const session = sessionsOf(world).find(userId, sessionId)
  // An `endedAt` in the future means that the server's clock was set back. The session has ended then too.
  return !!session && !(session.endedAt && Math.abs(Date.now() - session.endedAt) > SESSION_GRACE_MS)
}

async function readToken(world: World, authorization = ''): Promise<TokenPayload> {
  const token = authorization.replace(/^Bearer\s*/i, '')
  if (!token) throw new ApiError(401, '请先登录', 'UNAUTHORIZED')
  try {
    // `iat` isn't checked: after the server's clock was set back, it would be in the future for everybody who is signed
    // in.
    return (await verify(token, world.signingKey, { alg: 'HS256', iat: false })) as unknown as TokenPayload
  } catch {
    // `TOKEN_REVOKED` makes the app ask the user to sign in again. Without it, the app would keep using a token that
    // the server doesn't accept, for example after the data folder was replaced.
    throw new ApiError(401, '登录已过期，请重新登录', 'TOKEN_REVOKED')
  }
}

/** The user id in a token that is valid, even if its session has ended. */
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
  // `AUTH_USER_NOT_FOUND` makes the app delete what it has stored on the device for the closed account.
  if (!account || (isOver && account.closedAt)) throw new ApiError(401, '账号不存在', 'AUTH_USER_NOT_FOUND')
  if (isOver) throw new ApiError(401, '登录已失效，请重新登录', 'TOKEN_REVOKED')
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
