export type Cleaner = (userId: string) => unknown

/** Functions that delete the data of a user that features keep outside of the common stores. The log shows `label`. */
export const featureCleaners: [label: string, clean: Cleaner][] = []

export function registerCleaner(label: string, clean: Cleaner): void {
  featureCleaners.push([label, clean])
}

/** Counts the unsent changes of a user in a feature. A sign-out deletes them. */
export type UnsentCounter = (userId: string) => number | Promise<number>

/** Counters for changes that are outside of the common queues. The log shows `label`. */
export const unsentCounters: [label: string, count: UnsentCounter][] = []

export function registerUnsentCounter(label: string, count: UnsentCounter): void {
  unsentCounters.push([label, count])
}

/** Functions that try to send the changes that `unsentCounters` count. */
export const unsentSenders: (() => Promise<unknown>)[] = []
