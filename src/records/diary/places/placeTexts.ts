/** Stored locations are names, but in older records also coordinates or placeholders such as "null". */

const NUMBER = String.raw`(-?\d{1,3}(?:\.\d+)?)`
const LAT_LNG = new RegExp(`^${NUMBER}\\s*[,，]\\s*${NUMBER}$`)
const PLACEHOLDERS = ['null', 'undefined', 'none', 'nil', 'nan', 'n/a', 'na']

export interface Position {
  latitude: number
  longitude: number
}

const isLatLngText = (value: unknown): boolean => typeof value === 'string' && LAT_LNG.test(value.trim())

/** Returns the name of a place, or an empty text for coordinates and placeholders. */
export function sanitizeLocationText(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : ''
  return PLACEHOLDERS.includes(text.toLowerCase()) || isLatLngText(text) ? '' : text
}

/** Some records have the longitude first. A number above 90 can't be a latitude, so the two are swapped then. */
export function parseLatLngText(value: string): Position | undefined {
  const [, first, second] = LAT_LNG.exec(value.trim()) ?? []
  if (first === undefined) return undefined
  const pair = [Number(first), Number(second)] as const
  const [latitude, longitude] = Math.abs(pair[0]) > 90 ? [pair[1], pair[0]] : pair
  return Math.abs(latitude) > 90 || Math.abs(longitude) > 180 ? undefined : { latitude, longitude }
}
