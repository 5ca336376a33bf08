import { useEffect, useState } from 'react'
import { retryUntilSuccess } from './retryUntilSuccess'
import { waitAtMost } from './waitAtMost'

/** Some networks never respond. The user would then wait too long for the message that something can't be opened. */
const TIMEOUT_MS = 5_000

/** The URL of the entry script. It contains a hash, which changes with every release. */
const entryScriptOf = (page: Document) => page.querySelector('script[type=module][src]')?.getAttribute('src')

/**
 * Calls of `hasNewRelease` within this time share one request. While the user scrolls through a long chat, many cards
 * of an unknown type may appear, and each of them calls it.
 */
const SHARED_MS = 10_000

let latest: { answer: Promise<boolean>; askedAt: number } | undefined

/**
 * Whether the server has another release than the one that is running. Rejects if the server can't be reached. When a
 * file fails to load, call this to find out whether a new release is the reason, or only a short loss of the
 * connection.
 */
export function hasNewRelease(): Promise<boolean> {
  if (latest && Date.now() - latest.askedAt < SHARED_MS) return latest.answer
  const answer = compareEntries()
  latest = { answer, askedAt: Date.now() }
  // A failure isn't shared: the next call sends a new request.
  answer.catch(() => (latest = undefined))
  return answer
}

async function readPage(): Promise<string> {
  const answer = await fetch(import.meta.env.BASE_URL, { cache: 'no-store' })
  if (!answer.ok) throw new Error(`no page: ${answer.status}`)
  return answer.text()
}

async function compareEntries(): Promise<boolean> {
  const text = await waitAtMost(TIMEOUT_MS, readPage())
  if (text === undefined) throw new Error('no page in time')
  const entry = entryScriptOf(new DOMParser().parseFromString(text, 'text/html'))
  // A response without an entry script isn't a release of the app. It may be the sign-in page of a hotel's network.
  return entry !== undefined && entry !== entryScriptOf(document)
}

/** `hasNewRelease` for components that are shown when code could not be loaded. */
export function useHasNewRelease(): boolean {
  const [isNew, setNew] = useState(false)
  useEffect(() => retryUntilSuccess(async () => setNew(await hasNewRelease())), [])
  return isNew
}
