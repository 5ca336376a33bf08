/**
 * Runs only one task with this name at a time, in all tabs of the app. When a tab is closed, the next one continues.
 * Browsers without Web Locks run the task at once.
 */
export const runExclusive = <T>(name: string, task: () => Promise<T>): Promise<T> =>
  typeof navigator !== 'undefined' && navigator.locks
    ? (navigator.locks.request(`velmorine:${name}`, task) as Promise<T>)
    : task()
