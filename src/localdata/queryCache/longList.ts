/** The first rows of a long list, on the screen or in the cache. */
export interface FirstRows<T> {
  items: readonly T[]
  /** The list has more rows than these. */
  hasMore: boolean
}

/**
 * Puts loaded rows into the known ones, at the position `start`. Known rows further down stay only if they follow
 * without a gap. Returns undefined if there would be a gap before the loaded rows.
 */
export function putRows<T>(
  known: FirstRows<T>,
  start: number,
  loaded: FirstRows<T>,
  idOf: (row: T) => string,
): FirstRows<T> | undefined {
  if (start > known.items.length) return undefined
  const ids = new Set(loaded.items.map(idOf))
  const others = (rows: readonly T[]) => rows.filter((row) => !ids.has(idOf(row)))
  const last = loaded.items.at(-1)
  const end = loaded.hasMore && last ? known.items.findIndex((row) => idOf(row) === idOf(last)) : -1
  const after = end < 0 ? [] : others(known.items.slice(end + 1))
  const items = [...others(known.items.slice(0, start)), ...loaded.items, ...after]
  return { items, hasMore: after.length ? known.hasMore : loaded.hasMore }
}

/**
 * The cache has one entry for a long list, whatever the page size of its requests. The number of rows is limited,
 * because the whole entry is written again for each page.
 */
const MAX_CACHED_ROWS = 500

export const limitCachedRows = <T>({ items, hasMore }: FirstRows<T>): FirstRows<T> => ({
  items: items.slice(0, MAX_CACHED_ROWS),
  hasMore: hasMore || items.length > MAX_CACHED_ROWS,
})

/** A page of the cached rows. Undefined if none of its rows are cached, unless the whole list is empty. */
export function readCachedPage<T>({ items, hasMore }: FirstRows<T>, page: number, pageSize: number) {
  const end = page * pageSize
  const rows = items.slice(end - pageSize, end)
  return rows.length || page === 1 ? { items: rows, hasMore: hasMore || end < items.length } : undefined
}
