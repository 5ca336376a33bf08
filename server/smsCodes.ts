/** One-time codes. They are shown in the server's console only. */
import { randomInt } from 'node:crypto'
import { badRequest, Refusal } from './answers.ts'
import type { World } from './World.ts'

const WAIT_MS = 60_000
const VALID_MS = 5 * 60_000
const TRIES = 5

interface Code {
  code: string
  sentAt: number
  tries: number
}
const sent = new WeakMap<World, Map<string, Code>>()

function codesOf(world: World) {
  let codes = sent.get(world)
  if (!codes) sent.set(world, (codes = new Map()))
  return codes
}

export const isPhone = (text: string) => /^1\d{10}$/.test(text)

export function sendSmsCode(world: World, phone: unknown) {
  if (typeof phone !== 'string' || !isPhone(phone)) throw badRequest('请输入正确的手机号')
  const last = codesOf(world).get(phone)
  // One sent in the future tells of a clock that was set back, and nobody waits until that has caught up.
  const wait = last && last.sentAt <= Date.now() ? Math.ceil((last.sentAt + WAIT_MS - Date.now()) / 1000) : 0
  if (wait > 0) throw new Refusal(429, `请等待 ${wait} 秒`, 'SMS_TOO_FREQUENT')
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  codesOf(world).set(phone, { code, sentAt: Date.now(), tries: 0 })
  world.print(`验证码 ${code}（手机号 ${phone}，5 分钟内有效）`)
}

/** For journeys in a browser, which cannot read the console. */
export const peekSmsCode = (world: World, phone: string) => codesOf(world).get(phone)?.code

/** Passes once for the code that was sent last; every other case is refused. */
export function useSmsCode(world: World, phone: unknown, code: unknown): string {
  const known = typeof phone === 'string' ? codesOf(world).get(phone) : undefined
  const isRight = known && known.code === code && known.sentAt + VALID_MS > Date.now()
  if (typeof phone === 'string' && known && (isRight || ++known.tries >= TRIES)) codesOf(world).delete(phone)
  if (!isRight) throw new Refusal(400, '验证码错误或已过期', 'SMS_CODE_INVALID')
  return phone as string
}
