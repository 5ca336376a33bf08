import { isNotFound, isRefusal } from '@/core/http/ApiError'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { changedElsewhere, hasChangedSince, noteChange } from './changeTimes'
import { dropRunning, letCopiesAge, notifyRecordsChanged } from './letCopiesAge'

/** So long it waits for more: ten todos written in one go are one change. */
const WINDOW_MS = 100

/** For those who keep such records elsewhere than in the cached answers. */
const EVENTS: Partial<Record<string, string>> = { todos: 'todo-updated', goals: 'goal-updated' }

/** How soon lists ask again that could not be read after a change. Each time they wait half as long again. */
const AGAIN_AFTER_MS = 2_000

const waiting = new Set<string>()
let timer: ReturnType<typeof setTimeout> | undefined

/** By namespace, the next pause since its last change; 0 during one. */
const pauses = new Map<string, number>()
const pausing = new Map<string, ReturnType<typeof setTimeout>>()

/**
 * Says after a write that the records of a namespace, such as "todos", are others now: their cached answers have aged,
 * and open queries and lists ask again. A read never says it, or it would ask in circles.
 */
export function recordsChanged(...namespaces: string[]): void {
  for (const namespace of namespaces) {
    letCopiesAge(namespace)
    pauses.delete(namespace)
  }
  tellSoon(namespaces)
}

/**
 * Open queries and lists of this tab ask again, although no record has changed: an answer was not whole. Said as a
 * change, it would reach the other tabs, and they would send it back for as long as the database is slow.
 */
export const askAgainHere = (namespace: string): void => tellSoon([namespace])

/**
 * Says that a copy stands in for a reading that failed. From before a change it lacks what was just saved, which would
 * seem to be lost, and be written again: so open queries and lists ask until they are answered.
 */
export function copyStandsIn(namespace: string, savedAt: number, failure: unknown): void {
  const pause = pauses.get(namespace) ?? AGAIN_AFTER_MS
  if (!pause || !shouldUseLocalFallback(failure) || !hasChangedSince(namespace, savedAt)) return
  pauses.set(namespace, 0)
  // One pause at a time: each change made during an outage would begin a further row of questions.
  clearTimeout(pausing.get(namespace))
  const next = () => {
    pauses.set(namespace, 1.5 * pause)
    askAgainHere(namespace)
  }
  pausing.set(namespace, setTimeout(next, pause))
}

whenServerReturns(() => {
  for (const namespace of pauses.keys()) askAgainHere(namespace)
  pauses.clear()
})

/**
 * Gives back a write, and says what it has changed once it is done. The lists also ask after one that failed, when the
 * answer alone may be lost, or when they show what is no longer there.
 */
export async function changing<T>(write: Promise<T>, ...namespaces: string[]): Promise<T> {
  // The page may be left before the answer comes, and the next one must not take the old copies for new.
  namespaces.forEach(noteChange)
  try {
    const answer = await write
    recordsChanged(...namespaces)
    return answer
  } catch (failure) {
    if (!isRefusal(failure) || isNotFound(failure)) recordsChanged(...namespaces)
    throw failure
  }
}

/** What other tabs have changed. A hidden tab asks for it when it is shown again. */
const elsewhere = new Set<string>()

function followOtherTabs(): void {
  if (document.hidden || !elsewhere.size) return
  elsewhere.forEach(dropRunning)
  tellSoon(elsewhere)
  elsewhere.clear()
}

if (typeof window !== 'undefined') {
  window.addEventListener('storage', (event) => {
    for (const namespace of changedElsewhere(event)) elsewhere.add(namespace)
    followOtherTabs()
  })
  document.addEventListener('visibilitychange', followOtherTabs)
}

function tellSoon(namespaces: Iterable<string>): void {
  for (const namespace of namespaces) waiting.add(namespace)
  timer ??= setTimeout(tell, WINDOW_MS)
}

function tell(): void {
  timer = undefined
  const namespaces = [...waiting]
  waiting.clear()
  for (const namespace of namespaces) {
    notifyRecordsChanged(namespace)
    const event = EVENTS[namespace]
    if (event && typeof window !== 'undefined') window.dispatchEvent(new Event(event))
  }
}
