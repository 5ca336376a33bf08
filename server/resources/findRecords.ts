/** Searches the user's records by words and days, one kind at a time. */
import { SEARCH_KINDS } from '../../src/home/search/searchKinds.ts'
import { dayOf, userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { SEARCHABLE_RECORDS, type Kind, type SearchableRecord } from './searchableRecords.ts'

/** The kinds of records on the search page. */
export const KINDS = SEARCH_KINDS.map(({ key }) => key)

export interface Hit {
  id: string
  type: string
  title: string
  date: string
  extra: Record<string, unknown>
}

export interface Search {
  userId: string
  /** The server's address as the app uses it. The URLs in the results begin with it. */
  origin: string
  /** The words to search for. A record must contain all of them. */
  words: readonly string[]
  /** The first and the last day, both included, as YYYY-MM-DD. */
  from?: string
  to?: string
}

/** Finds the matching records of one kind, newest first. */
export function findRecords(world: World, type: Kind, { userId, origin, words, from, to }: Search): Hit[] {
  const wanted = words.map((word) => word.toLowerCase())
  const clock = userClock(world, userId)
  const isAbout = ({ text, besides }: SearchableRecord) => {
    const known = `${text}\n${besides ?? ''}`.toLowerCase()
    return wanted.every((word) => known.includes(word))
  }
  const isWithin = (hit: Hit) => {
    if (!from && !to) return true
    const day = dayOfHit(clock, hit)
    return day >= (from ?? '') && day <= (to ?? '9999')
  }
  const all: SearchableRecord[] = SEARCHABLE_RECORDS[type](world, userId)
  return all
    .filter(isAbout)
    .map(({ id, text, date, extra }) => ({
      id,
      type,
      title: excerpt(text, wanted[0]),
      date,
      extra: extra?.(origin) ?? {},
    }))
    .filter(isWithin)
    .sort((a, b) => b.date.localeCompare(a.date))
}

/**
 * Matches links and pictures in markdown. An excerpt contains only their text. Otherwise it could end within a URL, and
 * the user would see a part of the URL.
 */
const LINK = /!?\[([^[\]]{0,1000})\]\([^[)\s]{0,1000}\)/g

/** The text around the first occurrence of `word`. A short text is returned whole. */
function excerpt(whole: string, word = ''): string {
  const text = whole.replace(LINK, '$1')
  const at = text.toLowerCase().indexOf(word)
  return at < 80 ? text.slice(0, 100) : `…${text.slice(at - 20, at + 80)}`
}

/** The day in the user's time zone. A date without a time is not converted. */
export function dayOfHit(clock: UserClock, { date, extra }: Hit): string {
  // Photos count for the day on which they were taken, because people remember that and not the upload.
  const shot = extra.shotAt ? new Date(extra.shotAt as string | number) : undefined
  return shot && !Number.isNaN(shot.getTime()) ? clock.day(shot) : (dayOf(clock, date) ?? '')
}
