import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'

const PATIENCE_MS = 1_000
const LESS_PATIENCE_MS = 100

/** A reading was given up, and none of those given up has been answered since. */
let isSilent = false

/**
 * What the device's database says within a second, or undefined. A page that the browser has frozen in the middle of a
 * write may hold the database for as long as it likes, and the server has to be asked all the same. While the database
 * is silent, the next ones wait less, unless the answer would be a wrong one without it (`isNeeded`). Without a link
 * there is nothing else to ask, and the database is waited for.
 */
export async function inTime<T>(reading: Promise<T>, { isNeeded = false } = {}): Promise<T | undefined> {
  if (!networkStatusMonitor.canRequest()) return reading
  let timer: ReturnType<typeof setTimeout>
  const patience = new Promise<void>((resolve) => {
    timer = setTimeout(
      () => {
        isSilent = true
        const answered = () => void (isSilent = false)
        reading.then(answered, answered)
        resolve()
      },
      isSilent && !isNeeded ? LESS_PATIENCE_MS : PATIENCE_MS,
    )
  })
  return (Promise.race([reading, patience]) as Promise<T | undefined>).finally(() => clearTimeout(timer))
}
