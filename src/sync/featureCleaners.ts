export type Cleaner = (userId: string) => unknown

/**
 * Each function deletes the data that one feature has stored for a user. `clearAllLocalData` calls them all. The log
 * shows `label`.
 */
export const featureCleaners: [label: string, clean: Cleaner][] = []

export function registerCleaner(label: string, clean: Cleaner): void {
  featureCleaners.push([label, clean])
}

/**
 * Counts a user's changes in one feature that aren't sent yet. A sign-out deletes them, so the user is warned before.
 */
export type UnsentCounter = (userId: string) => number | Promise<number>

/**
 * Counters of features that store unsent changes themselves, outside of the sync queue and the outbox. The log shows
 * `label`.
 */
export const unsentCounters: [label: string, count: UnsentCounter][] = []

export function registerUnsentCounter(label: string, count: UnsentCounter): void {
  unsentCounters.push([label, count])
}

/** Functions that try to send the changes that `unsentCounters` count. */
export const unsentSenders: (() => Promise<unknown>)[] = []
