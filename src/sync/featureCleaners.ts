export type Cleaner = (userId: string) => unknown

/** What features keep of a user outside of the common stores, by its name in the log. */
export const featureCleaners: [label: string, clean: Cleaner][] = []

export function registerCleaner(label: string, clean: Cleaner): void {
  featureCleaners.push([label, clean])
}

/** How many things of a user a feature has still to send. A sign-out deletes them. */
export type UnsentCounter = (userId: string) => number | Promise<number>

/** Those outside of the common queues, by their name in the log. */
export const unsentCounters: [label: string, count: UnsentCounter][] = []

export function registerUnsentCounter(label: string, count: UnsentCounter): void {
  unsentCounters.push([label, count])
}

/** Send what the counters count, as far as that can be sent at the moment. */
export const unsentSenders: (() => Promise<unknown>)[] = []
