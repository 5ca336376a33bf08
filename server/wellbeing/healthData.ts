/** The data of the demo band. It is computed from the date, so nothing has to be stored. */
import { createHash } from 'node:crypto'
import { dayAfter } from '../userClock.ts'

const HOUR_MS = 3600_000
const OFFSET_MS = 8 * HOUR_MS
const SAMPLE_MS = HOUR_MS / 2

/** The day in UTC+8, the time zone of the band. */
const bandDay = (moment: number): string => new Date(moment + OFFSET_MS).toISOString().slice(0, 10)
const midnight = (day: string) => Date.parse(`${day}T00:00:00Z`) - OFFSET_MS

/** The last `count` days, oldest first. */
export const daysUntil = (now: number, count: number): string[] =>
  Array.from({ length: count }, (_, at) => dayAfter(bandDay(now), at - count + 1))

/** A number from 0 to 1, always the same for the same arguments. */
const chance = (...what: (string | number)[]): number =>
  createHash('sha256').update(what.join(' ')).digest().readUInt32BE() / 2 ** 32

export const stepsOf = (day: string): number => 4000 + Math.round(chance('steps', day) * 8000)

export function sleepOf(day: string) {
  const start = midnight(day) - Math.round((chance('bed', day) * 2 - 0.5) * 60) * 60_000
  const minutes = 400 + Math.round(chance('sleep', day) * 90)
  const endTime = new Date(start + minutes * 60_000).toISOString()
  return { date: day, startTime: new Date(start).toISOString(), endTime, minutes }
}

interface Outing {
  type: string
  /** Hours after midnight. */
  at: number
  minutes: number
  metres: number
  hasTrack: boolean
}

/** A run every fourth day, sometimes a hike, and sometimes indoor cycling, which has no track. */
function outingOf(day: string): Outing | undefined {
  const number = Math.floor(midnight(day) / (24 * HOUR_MS))
  const minutes = 28 + Math.round(chance('length', day) * 10)
  if (number % 4 === 0) return { type: 'outdoor_running', at: 18.5, minutes, metres: minutes * 162, hasTrack: true }
  if (number % 14 === 3) return { type: 'hiking', at: 9, minutes: minutes + 75, metres: 5800, hasTrack: true }
  if (number % 14 === 9) return { type: 'indoor_cycling', at: 20, minutes, metres: minutes * 420, hasTrack: false }
  return undefined
}

export function workoutOf(day: string) {
  const outing = outingOf(day)
  if (!outing) return undefined
  const { type, at, minutes, metres, hasTrack } = outing
  return {
    id: day,
    type,
    startTime: new Date(midnight(day) + at * HOUR_MS).toISOString(),
    durationSeconds: minutes * 60,
    distanceMeters: metres,
    avgPaceSeconds: hasTrack ? Math.round((minutes * 60_000) / metres) : null,
    calories: Math.round(metres * 0.057),
    hasTrack,
  }
}

export function heartRatesOf(day: string, until: number) {
  const outing = outingOf(day)
  const samples = []
  for (let time = midnight(day); time < Math.min(until, midnight(day) + 24 * HOUR_MS); time += SAMPLE_MS) {
    const hour = (time - midnight(day)) / HOUR_MS
    const isOut = outing && hour >= outing.at && hour < outing.at + outing.minutes / 60
    const base = isOut ? 142 : hour < 7 ? 55 : 72
    samples.push({
      timestamp: new Date(time).toISOString(),
      value: Math.round(base + chance('pulse', day, hour) * (hour < 7 ? 6 : 18)),
    })
  }
  return samples
}

export const restingRateOf = (day: string): number => 57 + Math.round(chance('rest', day) * 7)

const LAKE = { latitude: 30.2466, longitude: 120.1485 }

/** The points of a demo track: once around a lake, on a slightly different way each day. */
export function trackOf(day: string) {
  const points = 120
  return Array.from({ length: points + 1 }, (_, at) => {
    const angle = (at / points) * 2 * Math.PI
    const reach = 0.006 + 0.002 * Math.sin(angle * 3 + chance('way', day) * 6)
    return { latitude: LAKE.latitude + reach * Math.sin(angle), longitude: LAKE.longitude + reach * Math.cos(angle) }
  })
}
