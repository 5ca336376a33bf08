/** What a device reports about a focus session or a relaxation exercise. The report may arrive days later. */
import { badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'

const DAY_MS = 24 * 3600_000

/** A forgotten stopwatch may run over a weekend. Longer durations come from a device whose clock was changed. */
const MAX_SECONDS = (7 * DAY_MS) / 1000

export function readDuration(seconds: unknown, refusal: string): number {
  if (typeof seconds !== 'number' || !(seconds >= 1 && seconds <= MAX_SECONDS)) throw badRequest(refusal)
  return seconds
}

/** When the session ended. If the device's clock is obviously wrong, the session counts as just ended. */
export function readEnd(endedAt: unknown): string {
  const now = Date.now()
  const moment = Date.parse(asText(endedAt))
  const isPossible = moment <= now && moment > now - 365 * DAY_MS
  return new Date(isPossible ? moment : now).toISOString()
}

/** Sorts sessions by their end, latest first. A session that was recorded offline may arrive after a later one. */
export const byEnd = (one: { endedAt: string }, other: { endedAt: string }): number =>
  other.endedAt.localeCompare(one.endedAt)
