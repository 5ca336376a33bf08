/**
 * Runs one task of a name at a time, over all tabs of the app. A tab that dies frees the next one. Browsers without
 * locks run it at once.
 */
export const runExclusive = <T>(name: string, task: () => Promise<T>): Promise<T> =>
  typeof navigator !== 'undefined' && navigator.locks
    ? (navigator.locks.request(`velmorine:${name}`, task) as Promise<T>)
    : task()
