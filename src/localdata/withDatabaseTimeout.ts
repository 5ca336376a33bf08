import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'

const TIMEOUT_MS = 1_000
const TIMEOUT_WHILE_STUCK_MS = 100

/** True after a timeout, until an access that timed out finishes. */
let isStuck = false

/**
 * Waits for a read or write of the local database, but at most one second. After that, the result is undefined. A page
 * that the browser has frozen in the middle of a write can block the database indefinitely, and the caller must still be
 * able to ask the server.
 *
 * After a timeout, the limit for further accesses is 100 ms, until the database responds again. With `isNeeded` it stays
 * one second: without the result the caller would show something wrong. Offline there is no limit, because there is no
 * server to ask.
 */
export async function withDatabaseTimeout<T>(access: Promise<T>, { isNeeded = false } = {}): Promise<T | undefined> {
  if (!networkStatusMonitor.canRequest()) return access
  let timer: ReturnType<typeof setTimeout>
  const timeout = new Promise<void>((resolve) => {
    timer = setTimeout(
      () => {
        isStuck = true
        const answered = () => void (isStuck = false)
        access.then(answered, answered)
        resolve()
      },
      isStuck && !isNeeded ? TIMEOUT_WHILE_STUCK_MS : TIMEOUT_MS,
    )
  })
  return (Promise.race([access, timeout]) as Promise<T | undefined>).finally(() => clearTimeout(timer))
}
