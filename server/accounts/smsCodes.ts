/** One-time codes for the sign-in. The server sends no SMS, but prints them in its console. */
import { randomInt } from 'node:crypto'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import { perWorld } from '../storage/perWorld.ts'
import type { World } from '../World.ts'

const WAIT_MS = 60_000
const VALID_MS = 5 * 60_000
const TRIES = 5

interface Code {
  code: string
  sentAt: number
  tries: number
}
/** The latest code of each phone number. */
const codesOf = perWorld(() => new Map<string, Code>())

export const isPhone = (text: string) => /^1\d{10}$/.test(text)

export function sendSmsCode(world: World, phone: unknown) {
  if (typeof phone !== 'string' || !isPhone(phone)) throw badRequest('请输入正确的手机号')
  const last = codesOf(world).get(phone)
  // If `sentAt` is in the future, the server's clock was set back. Then a new code is sent at once: otherwise the user
  // would have to wait until the clock reaches that time again.
  const age = last && last.sentAt <= Date.now() ? Date.now() - last.sentAt : Infinity
  // A new code keeps the number of wrong tries. Otherwise a program could try thousands of codes a day.
  const tries = last && age < VALID_MS ? last.tries : 0
  const wait = Math.ceil(((tries < TRIES ? WAIT_MS : VALID_MS) - age) / 1000)
  if (wait > 0) throw new ApiError(429, `请等待 ${wait} 秒`, 'SMS_TOO_FREQUENT')
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  codesOf(world).set(phone, { code, sentAt: Date.now(), tries })
  world.print(`验证码 ${code}（手机号 ${phone}，5 分钟内有效）`)
}

/** For browser tests, which can't read the console. */
export const peekSmsCode = (world: World, phone: string) => codesOf(world).get(phone)?.code

/** Accepts the latest code once, and returns the phone number. Throws otherwise. */
export function useSmsCode(world: World, phone: unknown, code: unknown): string {
  const known = codesOf(world).get(asText(phone))
  const isRight = known && known.code === code && known.tries < TRIES && known.sentAt + VALID_MS > Date.now()
  if (!isRight) {
    if (known) known.tries++
    throw new ApiError(400, '验证码错误或已过期', 'SMS_CODE_INVALID')
  }
  codesOf(world).delete(asText(phone))
  return asText(phone)
}
