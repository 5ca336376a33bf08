/** User accounts. The first sign-in with a phone number creates one. */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { asText } from '../http/readRequest.ts'
import { createQueue } from '../queues.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { limitAttempts } from './attemptLimit.ts'

interface AccountFields {
  username: string
  avatar: string
  phone: string | null
  inviteCode: string
  settings: Record<string, unknown>
  invitedBy?: string
  /** When the invite code was entered, if that was after the registration. */
  invitedAt?: string
  /** The salt and the hash of the password, as "salt:hash". */
  password?: string
  wechatId?: string
  wechatNickname?: string
  wechatAvatar?: string
  role?: 'super_admin'
  status?: 'active'
  /** When the user deleted the account. Its data is erased a few seconds later. */
  closedAt?: number
  /** When everything but the account itself was erased. */
  erasedAt?: number
}
export type Account = AccountFields & Stored

const TRIES = 10

/**
 * The owner of all accounts. They belong to the server, not to a user, so that they can be found before the sign-in.
 */
const SERVER = 'server'

export function accountsOf(world: World) {
  const table = world.records.table<AccountFields>('accounts')
  /** Skips deleted accounts: their phone numbers and names can be used for new ones. */
  const first = (matches: (account: Account) => boolean) =>
    table.all(SERVER).find((account) => !account.closedAt && matches(account))
  return {
    all: () => table.all(SERVER),
    find: (id: string) => table.find(SERVER, id),
    byPhone: (phone: string) => first((account) => account.phone === phone),
    byUsername: (username: string) => first((account) => account.username === username),
    byWechat: (wechatId: string) => first((account) => account.wechatId === wechatId),
    byInviteCode: (code: string) => first((account) => account.inviteCode === code.trim().toUpperCase()),
    invitedBy: (id: string) => table.all(SERVER).filter((account) => account.invitedBy === id),
    create: (fields: Partial<AccountFields>) =>
      table.insert(SERVER, {
        username: `岚汐${randomBytes(3).toString('hex')}`,
        avatar: '',
        phone: null,
        inviteCode: randomBytes(4).toString('hex').toUpperCase(),
        settings: {},
        ...fields,
      }),
    update: (account: Account, changes: Partial<AccountFields>) => table.update(account, changes),
    remove: (account: Account) => table.remove(account),
  }
}

/** Whether the user still has the random name from `create`. */
export const hasGeneratedName = ({ username }: Account): boolean => /^岚汐[0-9a-f]{6}$/.test(username)

/** What the app may know of the signed-in account. */
export const publicAccount = (account: Account) => ({
  id: account.id,
  username: account.username,
  avatar: account.avatar,
  joinedDate: account.createdAt,
  phone: account.phone,
  phoneVerified: account.phone !== null,
  hasPassword: account.password !== undefined,
  wechatOpenId: account.wechatId ?? null,
  wechatNickname: account.wechatNickname ?? null,
  wechatAvatar: account.wechatAvatar ?? null,
  settings: account.settings,
  role: account.role ?? 'user',
  status: account.status ?? 'active',
})

const scryptInThread = promisify<string, string, number, Buffer>(scrypt)
/**
 * scrypt is slow on purpose, and Node has only four threads for it and for checking the token of every request. So
 * passwords are hashed one after another, which keeps the other threads free.
 */
const inTurn = createQueue()
const deriveKey = (secret: string, salt: string) => inTurn(() => scryptInThread(secret, salt, 32))

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${(await deriveKey(password, salt)).toString('hex')}`
}

export async function isHashOf(hash: string | undefined, secret: string): Promise<boolean> {
  const [salt, hashed] = hash?.split(':') ?? []
  return !!salt && !!hashed && timingSafeEqual(await deriveKey(secret, salt), Buffer.from(hashed, 'hex'))
}

export async function isPassword(world: World, account: Account, password: unknown): Promise<boolean> {
  const wasRight = await limitAttempts(world, account.id, TRIES, () => isHashOf(account.password, asText(password)))
  // If the password was changed during the check, the old one isn't accepted any more.
  return wasRight && accountsOf(world).find(account.id)?.password === account.password
}
