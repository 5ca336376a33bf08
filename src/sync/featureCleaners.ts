export type Cleaner = (userId: string) => unknown

/** What features keep of a user outside of the common stores, by its name in the log. */
export const featureCleaners: [label: string, clean: Cleaner][] = []

export function registerCleaner(label: string, clean: Cleaner): void {
  featureCleaners.push([label, clean])
}
