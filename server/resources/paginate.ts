/**
 * Returns one page of records, the latest first. The cursor is the time and id of the last record on the previous page.
 * With a page number instead, the user would see records twice if new ones were added in between.
 */
export function paginate<T extends { id: string }>(
  records: readonly T[],
  cursor: unknown,
  timeOf: (record: T) => string,
  pageSize = 30,
) {
  const placeOf = (record: T) => `${new Date(timeOf(record)).toISOString()} ${record.id}`
  const sorted = records
    .map((record) => ({ record, place: placeOf(record) }))
    .sort((a, b) => (a.place < b.place ? 1 : -1))
  const rest = typeof cursor === 'string' && cursor ? sorted.filter(({ place }) => place < cursor) : sorted
  const page = rest.slice(0, pageSize)
  return {
    items: page.map(({ record }) => record),
    nextCursor: rest.length > pageSize ? page.at(-1)!.place : null,
  }
}
