/** More than so many would make the first page of the next visit a long one. */
const MOST_KEPT = 200

/**
 * A page as the device keeps it: with the items that newcomers have pushed out of it, since the next page's copy still
 * begins behind them. Undefined when no item of the old page is left: then the next page's copy goes on from elsewhere.
 */
export function keepingPushedOut<T>(
  before: readonly T[],
  now: readonly T[],
  idOf: (item: T) => string,
): T[] | undefined {
  const ids = new Set(now.map(idOf))
  if (!before.some((item) => ids.has(idOf(item)))) return undefined
  const last = idOf(now.at(-1)!)
  // When items were deleted the page ends further down than before.
  const end = before.findIndex((item) => idOf(item) === last)
  const pushedOut = end < 0 ? [] : before.slice(end + 1).filter((item) => !ids.has(idOf(item)))
  return now.length + pushedOut.length > MOST_KEPT ? undefined : [...now, ...pushedOut]
}
