const PATIENCE_MS = 1_000

/**
 * What the device's database says within a second, or undefined. Another page that the browser has frozen in the middle
 * of a write may hold the database for as long as it likes, and the server has to be asked all the same.
 */
export function inTime<T>(reading: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout>
  const patience = new Promise<undefined>((resolve) => (timer = setTimeout(() => resolve(undefined), PATIENCE_MS)))
  return Promise.race([reading, patience]).finally(() => clearTimeout(timer))
}
