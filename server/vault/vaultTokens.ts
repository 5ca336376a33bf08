/** Remembers who has unlocked their private space. Only in memory, so every space is locked after a restart. */
import { randomBytes } from 'node:crypto'
import type { Context, MiddlewareHandler } from 'hono'
import { ApiError } from '../http/errors.ts'
import type { SignedIn } from '../session.ts'
import { perWorld } from '../storage/perWorld.ts'
import type { World } from '../World.ts'

interface Opened {
  userId: string
  sessionId: string
  endsAt: number
}

const TOKEN_SECONDS = 1800
const openedIn = perWorld(() => new Map<string, Opened>())

function tokensOf(world: World) {
  const tokens = openedIn(world)
  for (const [token, { endsAt }] of tokens) if (endsAt <= Date.now()) tokens.delete(token)
  return tokens
}

export function openVault(world: World, { userId, sessionId }: SignedIn['Variables']) {
  const token = randomBytes(32).toString('base64url')
  tokensOf(world).set(token, { userId, sessionId, endsAt: Date.now() + TOKEN_SECONDS * 1000 })
  return { token, expiresIn: TOKEN_SECONDS }
}

/** Locks the space on all devices, or on all except one session. */
export function closeVault(world: World, userId: string, exceptSessionId?: string) {
  const tokens = tokensOf(world)
  for (const [token, opened] of tokens)
    if (opened.userId === userId && opened.sessionId !== exceptSessionId) tokens.delete(token)
}

const locked = () => new ApiError(403, '隐私空间未解锁或已过期，请重新解锁', 'VAULT_LOCKED')

/**
 * Middleware for the routes that need an unlocked private space. A token is only valid in the session that it was given
 * to.
 */
export const requireOpenVault =
  (world: World): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    checkOpenVault(world, c)
    await next()
  }

export function checkOpenVault(world: World, c: Context<SignedIn>) {
  const opened = tokensOf(world).get(c.req.header('X-Vault-Token') ?? '')
  if (opened?.userId !== c.var.userId || opened.sessionId !== c.var.sessionId) throw locked()
}

/**
 * Checks the request for the first set-up, which sends no token. The user must have entered the login password in this
 * session. It isn't enough to be signed in, because somebody else may hold the unlocked phone.
 */
export function requireProof(world: World, { userId, sessionId }: SignedIn['Variables']) {
  const opened = [...tokensOf(world).values()]
  if (!opened.some((one) => one.userId === userId && one.sessionId === sessionId)) throw locked()
}
