import type { WorkspaceDataset, WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { sectionLayoutFor } from '../records/sectionLayouts'
import { describeEntry, splitTimeSlot } from './entryTexts'
import { funnelStages } from './FunnelBlock'
import { placeTrend, trendPoints } from './trend'

const rows = (...values: WorkspaceValues[]): WorkspaceRecord[] =>
  values.map((each, at) => ({ id: String(at), revision: 1, updatedAt: '2026-03-01T00:00:00.000Z', values: each }))

test('the funnel counts a record for its own stage and all stages before it', () => {
  const field = { id: 'status', options: ['A', 'B', 'C'] }
  const { stages, outside } = funnelStages(rows({ status: 'A' }, { status: 'C' }, { status: 'C' }, {}), field)
  expect(stages.map(({ count, percent }) => [count, percent])).toEqual([
    [3, 100],
    [2, 67],
    [2, 67],
  ])
  expect(outside).toBe(1)
})

test('a trend chart shows the 20 latest values, sorted by date', () => {
  const day = (at: number) => `2026-02-${String(at + 1).padStart(2, '0')}`
  const values = Array.from({ length: 25 }, (_, at) => ({ amount: at, date: day(at) })).reverse()
  const points = trendPoints({
    rows: rows(...values, { amount: '', date: day(25) }),
    numberField: { id: 'amount', label: '', type: 'number' },
    dateField: { id: 'date', label: '', type: 'date' },
  })
  expect([points.length, points[0]!.value, points.at(-1)!.day]).toEqual([20, 5, day(24)])
  const { places } = placeTrend(points)
  expect([places[0], places.at(-1)]).toEqual([
    { x: 10, y: 102 },
    { x: 310, y: 14 },
  ])
})

test('the field used as the title is not repeated in the lines, and the note is shown if all lines are empty', () => {
  const text = (id: string) => ({ id, label: id, type: 'text' as const })
  const feed: WorkspaceDataset = {
    id: 'baby_feed',
    label: '喂养',
    fields: ['food', 'reaction', 'kind', 'note'].map(text),
  }
  const entry = describeEntry(feed, sectionLayoutFor('baby_feed', 'baby')!, {
    food: '南瓜泥',
    reaction: '开心',
    kind: '辅食',
  })
  expect(entry.title).toBe('南瓜泥')
  expect(entry.lines.map(({ text: line }) => line)).toEqual(['开心'])
  const plan: WorkspaceDataset = { id: 'iteration', label: '任务', fields: ['title', 'acceptance', 'note'].map(text) }
  const task = describeEntry(plan, sectionLayoutFor('iteration', 'product')!, { title: '  ', note: '等评审' })
  expect([task.title, task.lines[0]?.text]).toEqual(['任务', '等评审'])
})

test.each([
  ['第二节｜08:55-09:40', { label: '第二节', text: '08:55', end: '09:40' }],
  ['早读 · 7:30 – 8:00', { label: '早读', text: '7:30', end: '8:00' }],
  ['下午', { label: '', text: '下午', end: undefined }],
])('splits the time slot %s', (value, slot) => expect(splitTimeSlot(value)).toEqual(slot))
