import { addDays } from '@/core/text/calendarDays'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { daysRange } from './dayRange'
import { sampleRows } from './sampleRows'
import { searchSamples } from './searchSamples'
import type { WorkspaceViewData } from './viewData'

const view = (samples: WorkspaceViewData['samples'], shiftSampleDates = true): WorkspaceViewData => ({
  datasets: [
    {
      id: 'plan',
      label: '计划',
      fields: [
        { id: 'title', label: '任务', type: 'text' },
        { id: 'date', label: '日期', type: 'date' },
        { id: 'occurred_at', label: '时间', type: 'datetime' },
      ],
    },
  ],
  samples,
  unsaved: [],
  shiftSampleDates,
})

test('sample records are dated as if they had been written today', () => {
  const samples = { plan: [{ title: '线代', date: '2026-01-16', occurred_at: '2026-01-15T07:30:00.000Z' }] }
  const [moved] = sampleRows(view(samples), 'plan')
  expect(moved!.values.date).toBe(addDays(toLocalDateKey(), 1))
  expect(moved!.values.occurred_at).toBe(new Date(`${toLocalDateKey()}T07:30:00`).toISOString())
  expect(sampleRows(view(samples, false), 'plan')[0]!.values.date).toBe('2026-01-16')
})

test('the search in the sample records has pages, and finds records that contain all words', () => {
  const plan = Array.from({ length: 65 }, (_, at) => ({
    title: at % 2 ? '南瓜泥' : '米粉',
    note: at === 1 ? '开心' : '',
  }))
  const data = view({ plan })
  const pages = [undefined, '30', '60'].map((cursor) => searchSamples(data, { cursor, q: '  ' }))
  expect(pages.map(({ items, nextCursor }) => [items.length, nextCursor])).toEqual([
    [30, '30'],
    [30, '60'],
    [5, null],
  ])
  expect(searchSamples(data, { q: '南瓜 开心' }).items).toHaveLength(1)
  expect(searchSamples(data, { q: '计划 米粉' }).summary[0]!.count).toBe(33)
})

test('a range of seven days ends with the chosen day', () => {
  const { from, to } = daysRange('2024-03-10', 7)
  expect([from, to]).toEqual(
    [new Date('2024-03-04T00:00:00'), new Date('2024-03-11T00:00:00')].map((day) => day.toISOString()),
  )
})
