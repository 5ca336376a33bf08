import { appLogger } from '@/core/log/appLogger'
import { getApiBaseUrl } from '@/core/platform/apiHost'
import { sanitizeLocationText } from './placeTexts'

interface PointOfInterest {
  name: string
  /** Categories, from the widest to the narrowest, with ";" between them. */
  type?: string
  /** Metres. */
  distance?: number | string
}

export interface ReverseGeocodeResult {
  /** Empty if the service knows no address. */
  address: string
  pois: PointOfInterest[]
}

const MAX_KNOWN = 300
const MAX_AT_ONCE = 2
const TIMEOUT_MS = 8_000
const NOTHING: ReverseGeocodeResult = { address: '', pois: [] }

const known = new Map<string, ReverseGeocodeResult>()
const running = new Map<string, Promise<ReverseGeocodeResult>>()

let busy = 0
const waiting: (() => void)[] = []

/**
 * The address of a position and the places around it. Never rejects. Positions that differ by less than a metre share
 * one request.
 */
export async function reverseGeocode(latitude: number, longitude: number): Promise<ReverseGeocodeResult> {
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude)) return NOTHING
  const key = `${latitude.toFixed(5)},${longitude.toFixed(5)}`
  const found = known.get(key) ?? running.get(key)
  if (found) return found
  const asking = inTurn(() => ask(latitude, longitude))
    .then((result) => {
      if (result.address || result.pois.length) remember(key, result)
      return result
    })
    .catch((failure: unknown) => {
      appLogger.warn('[ReverseGeocode] 服务端逆地理编码失败', { error: String(failure) })
      return NOTHING
    })
    .finally(() => running.delete(key))
  running.set(key, asking)
  return asking
}

export const reverseGeocodeAddress = async (latitude: number, longitude: number): Promise<string> =>
  (await reverseGeocode(latitude, longitude)).address

function remember(key: string, result: ReverseGeocodeResult): void {
  const [oldest] = known.keys()
  if (known.size >= MAX_KNOWN && oldest !== undefined) known.delete(oldest)
  known.set(key, result)
}

/** Limits the number of requests at a time, so that a list of places doesn't block other requests. */
async function inTurn<T>(task: () => Promise<T>): Promise<T> {
  if (busy >= MAX_AT_ONCE) await new Promise<void>((resolve) => waiting.push(resolve))
  else busy += 1
  try {
    return await task()
  } finally {
    // The next task takes over this slot, so `busy` stays the same.
    const next = waiting.shift()
    if (next) next()
    else busy -= 1
  }
}

/** This endpoint needs no sign-in, so the user's token isn't sent. */
async function ask(latitude: number, longitude: number): Promise<ReverseGeocodeResult> {
  const query = new URLSearchParams({ lat: String(latitude), lng: String(longitude) })
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), TIMEOUT_MS)
  try {
    const answer = await fetch(`${getApiBaseUrl()}/geocode/reverse?${query.toString()}`, {
      headers: { accept: 'application/json' },
      signal: limit.signal,
    })
    return answer.ok ? parse(await answer.json()) : NOTHING
  } finally {
    clearTimeout(timer)
  }
}

function parse(answer: unknown): ReverseGeocodeResult {
  const { address, pois } = (answer ?? {}) as { address?: unknown; pois?: unknown }
  return {
    address: sanitizeLocationText(address),
    pois: (Array.isArray(pois) ? (pois as (Partial<Record<string, unknown>> | null)[]) : []).flatMap((poi) => {
      const name = textOf(poi?.name)?.trim()
      const distance = typeof poi?.distance === 'number' ? poi.distance : textOf(poi?.distance)
      return name ? [{ name, type: textOf(poi?.type), distance }] : []
    }),
  }
}

/** Map services return an empty list instead of a text for values that they don't know. */
const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined)
