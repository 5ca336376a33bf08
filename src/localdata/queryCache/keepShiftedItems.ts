/** The maximum number of items in a cached page: more would make the next visit start with a very long page. */
const MAX_ITEMS = 200

/**
 * New items at the top push the last items of a page to the next page. The cached next page doesn't contain these,
 * because it is older. So they are added to the new version of this page, or the next visit would lack them.
 *
 * Returns undefined if no item of the old version is left, or if the page would become too long. Items may then be
 * missing between this page and the cached next page.
 */
export function keepShiftedItems<T>(
  before: readonly T[],
  now: readonly T[],
  idOf: (item: T) => string,
): T[] | undefined {
  const ids = new Set(now.map(idOf))
  if (!before.some((item) => ids.has(idOf(item)))) return undefined
  const last = idOf(now.at(-1)!)
  // This is -1 after deletions: the new page then ends further down than the old one, so no item was pushed out.
  const end = before.findIndex((item) => idOf(item) === last)
  const pushedOut = end < 0 ? [] : before.slice(end + 1).filter((item) => !ids.has(idOf(item)))
  return now.length + pushedOut.length > MAX_ITEMS ? undefined : [...now, ...pushedOut]
}
