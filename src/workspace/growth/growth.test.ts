/*
 * Tests the pure functions behind the growth chart: which records become points, where these are
 * placed, how a period and a child filter the rows, and how an opened record joins the loaded
 * ones.
 */
import type { WorkspaceSearchRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { growthPoints, growthRowsOf, metricOf, placeGrowth, withFocus } from './growthData'

const row = (id: string, day: string, values: WorkspaceValues): WorkspaceSearchRecord => {
  // Without a zone suffix, the time is read as local time. The local day of each record is thus
  // the given one wherever the tests run.
  const occurredAt = new Date(`${day}T09:00:00`).toISOString()
  return { id, datasetId: 'baby_growth', revision: 1, updatedAt: occurredAt, occurredAt, values }
}
const weight = metricOf('weight')

test('only valid measurements are drawn, and a single one is drawn in the middle', () => {
  const rows = [
    row('a', '2026-03-01', { weight: 7.4 }),
    row('b', '2026-03-02', { weight: 0 }),
    row('c', '2026-03-03', { weight: '7' }),
  ]
  const points = growthPoints(rows, weight)
  expect(points.map(({ id }) => id)).toEqual(['a'])
  expect(placeGrowth(points)).toEqual({ places: [{ x: 217, y: 84 }], grid: [{ y: 84, value: 7.4 }] })
})

test('a period ends today and shows the measurements of one child only', () => {
  const rows = [
    row('new', '2026-03-31', { baby: '团团 ' }),
    row('old', '2026-03-01', { baby: '团团' }),
    row('other', '2026-03-31', {}),
  ]
  const ids = (period: string, today: string) => growthRowsOf(rows, { baby: '团团', period, today }).map(({ id }) => id)
  // The 30 days up to March 30 begin on March 1, so `old` is just included. One day later they
  // begin on March 2. There is no upper limit, so `new` counts although it is after today.
  expect(ids('30d', '2026-03-30')).toEqual(['old', 'new'])
  expect(ids('30d', '2026-03-31')).toEqual(['new'])
  expect(ids('all', '2027-01-01')).toEqual(['old', 'new'])
})

test('an older measurement that the user opened replaces the last loaded one', () => {
  const loaded = Array.from({ length: 240 }, (_, at) => row(`m${at}`, '2026-03-01', {}))
  const focus = row('old', '2020-01-01', { height: 50 })
  const rows = withFocus(loaded, focus)
  expect([rows.length, rows[0], rows.at(-1)!.id]).toEqual([240, focus, 'm238'])
  expect(withFocus(loaded, loaded[5])).toBe(loaded)
})
