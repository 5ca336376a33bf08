import { useEffect, useState } from 'react'
import { untilItArrives } from './untilItArrives'
import { waitAtMost } from './waitAtMost'

/** Some links swallow a request without a word, and a user may be waiting to hear why something doesn't open. */
const PATIENCE_MS = 5_000

/** Its name changes with whatever it loads. */
const entryOf = (page: Document) => page.querySelector('script[type=module][src]')?.getAttribute('src')

/** A long history may draw a card of an unknown kind at every turn of the wheel, and each asks. */
const SHARED_MS = 10_000

let latest: { answer: Promise<boolean>; askedAt: number } | undefined

/**
 * Whether the server has another release than the one that runs here; fails when the server can't be asked. That a file
 * is missing proves nothing: a link lost for a moment looks the same.
 */
export function hasNewRelease(): Promise<boolean> {
  if (latest && Date.now() - latest.askedAt < SHARED_MS) return latest.answer
  const answer = compareEntries()
  latest = { answer, askedAt: Date.now() }
  // Whoever tries again after a failure really asks.
  answer.catch(() => (latest = undefined))
  return answer
}

async function readPage(): Promise<string> {
  const answer = await fetch(import.meta.env.BASE_URL, { cache: 'no-store' })
  if (!answer.ok) throw new Error(`no page: ${answer.status}`)
  return answer.text()
}

async function compareEntries(): Promise<boolean> {
  const text = await waitAtMost(PATIENCE_MS, readPage())
  if (text === undefined) throw new Error('no page in time')
  const entry = entryOf(new DOMParser().parseFromString(text, 'text/html'))
  // A hotel's network answers with a page of its own.
  return entry !== undefined && entry !== entryOf(document)
}

/** For what shows in place of code that did not arrive. */
export function useHasNewRelease(): boolean {
  const [isNew, setNew] = useState(false)
  useEffect(() => untilItArrives(async () => setNew(await hasNewRelease())), [])
  return isNew
}
