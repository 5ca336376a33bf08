/*
 * Searches a user's records across datasets and returns one page of results together with totals.
 * Records are narrowed by dataset, then by time and baby, then by words, and `paginate` cuts the
 * page last. The totals come from the list before that cut, so they stay the same from page to
 * page while the records don't change.
 */
import { asText } from '../http/readRequest.ts'
import { paginate } from '../resources/paginate.ts'
import type { Fields } from '../storage/RecordStore.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { describeRecord, listRecords } from './datasetRecords.ts'
import type { Dataset } from './types.ts'

/**
 * Values of other types, such as a `done` flag, become empty text, so no search word matches them.
 */
const plain = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim().toLowerCase() : ''

/**
 * A missing or non-numeric value counts as 0 and doesn't turn the sum into `NaN`.
 */
const sumOf = (records: { values: Fields }[], field: string): number =>
  records.reduce((sum, { values }) => sum + (Number(values[field]) || 0), 0)

const BARE_DAY = /^\d{4}-\d{2}-\d{2}$/

/** The time by which a record is found and sorted: the date in the record, or else the time when it was created. */
function momentOf({ values, createdAt }: { values: Fields; createdAt: string }, clock: UserClock): string {
  // The order sets the priority: `occurred_at` wins over `scheduled_on`, and that over `date`.
  // Values that can't be parsed are passed over.
  const told = [values.occurred_at, values.scheduled_on, values.date]
    .map(asText)
    .find((value) => !Number.isNaN(Date.parse(value)))
  if (!told) return createdAt
  // `Date.parse` would read a bare day as midnight in UTC, so the user's clock sets its start.
  return BARE_DAY.test(told) ? new Date(clock.at(told, '00:00')).toISOString() : told
}

/** Finds records of the live workspace, the latest first. `summary` has the count and the sums for each dataset. */
export function searchRecords(
  world: World,
  userId: string,
  { datasets, query }: { datasets: Dataset[]; query: Fields },
) {
  const words = plain(query.q).split(/\s+/).filter(Boolean)
  const [from, to, baby] = [asText(query.from), asText(query.to), plain(query.baby)]
  const wanted = datasets.filter(({ id }) => !query.dataset || id === query.dataset)
  const labels = new Map(wanted.map(({ id, label }) => [id, plain(label)]))
  const clock = userClock(world, userId)
  const found = listRecords(world, userId)
    .filter(({ datasetId }) => labels.has(datasetId))
    .map((record) => ({ ...record, occurredAt: momentOf(record, clock) }))
    .filter(({ occurredAt, values }) => {
      const time = Date.parse(occurredAt)
      // `from` is inclusive and `to` is exclusive, so adjoining ranges don't share a record. A
      // bound that can't be parsed filters nothing, because comparisons with `NaN` are false.
      return (
        !(from && time < Date.parse(from)) && !(to && time >= Date.parse(to)) && (!baby || plain(values.baby) === baby)
      )
    })
    .filter(({ datasetId, values }) => {
      // The dataset's label is searched too, and words may match in different fields: 喂养 南瓜 finds
      // a feeding with the food 南瓜泥.
      const texts = [labels.get(datasetId)!, ...Object.values(values).map(plain)]
      return words.every((word) => texts.some((text) => text.includes(word)))
    })
  const { items, nextCursor } = paginate(found, query.cursor, ({ occurredAt }) => occurredAt)
  return {
    items: items.map((record) => ({
      ...describeRecord(record),
      datasetId: record.datasetId,
      occurredAt: record.occurredAt,
    })),
    nextCursor,
    summary: wanted.map(({ id }) => {
      const own = found.filter(({ datasetId }) => datasetId === id)
      return { datasetId: id, count: own.length, amount: sumOf(own, 'amount'), minutes: sumOf(own, 'minutes') }
    }),
  }
}
