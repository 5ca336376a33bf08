import { getEgressWarning } from '@/services/jobEgress'
import { isJobResumable, type JobStatus } from '@/services/remoteJobStatus'
import { countOfTab, readTaskAddress, taskAddress } from '../list/taskTabs'
import { sortInbox, type GroupedTask } from './groupTasks'

const task = (status: string, day = 1, more: Partial<GroupedTask> = {}) => ({
  status,
  createdAt: `2026-03-0${day}T08:00:00Z`,
  ...more,
})
const keysOf = (groups: { key: string; items: GroupedTask[] }[]) =>
  groups.map(({ key, items }) => `${key}: ${items.map(({ status }) => status).join(' ')}`)

test('tasks that wait for the user come first, then running and new ones; the rest is history', () => {
  const { head, history } = sortInbox([
    task('done', 1),
    task('failed', 2, { unviewed: true }),
    task('canceled', 3, { unviewed: true }),
    task('paused', 4, { pinned: true }),
    task('running', 1),
    task('queued', 5),
    task('waiting_input', 1),
    task('paused', 2),
    task('skipped'),
    task('archived'),
    { status: 'done', createdAt: 'neulich' },
  ])
  expect(keysOf(head)).toEqual([
    'waiting_confirm: waiting_input paused',
    'pinned: paused',
    'running: queued running',
    'unviewed: failed',
  ])
  expect(keysOf(history)).toEqual(['done: done done', 'failed: canceled', 'skipped: skipped', 'other: archived'])
  expect(history[0]?.items[1]?.createdAt).toBe('neulich')
})

test.each<[JobStatus, string | null, boolean]>([
  ['paused', null, true],
  ['failed', '第 9 步执行超时', true],
  ['failed', 'token 超出上限', true],
  ['failed', 'Token 超出上限', false],
  ['canceled', '执行超时', false],
])('a task with the status %s and the error %s can be resumed: %s', (status, error, canGoOn) =>
  expect(isJobResumable({ status, error })).toBe(canGoOn),
)

test.each([
  [{ hardLimitBytes: 1000, bytesOut: 800 }, 'soft'],
  [{ hardLimitBytes: 1000, softLimitBytes: 100, bytesOut: 500 }, undefined],
  [{ softLimitBytes: 500, bytesOut: 500 }, 'soft'],
  [{ blocked: true }, 'blocked'],
  [null, undefined],
])('the traffic %j leads to the warning: %s', (egress, kind) => expect(getEgressWarning(egress)?.kind).toBe(kind))

test('the URL keeps the tab and the search word, and its other parameters stay', () => {
  expect(readTaskAddress('?tab=done&q=%20report%20')).toEqual({ tab: 'done', keyword: 'report' })
  expect(readTaskAddress('?tab=nope').tab).toBe('all')
  expect(taskAddress('?tab=done&q=a&from=home', 'all', '')).toBe('?from=home')
  const counts = { total: 9, byStatus: { queued: 2, running: 1 } }
  const count = (tab: Parameters<typeof countOfTab>[0]) => countOfTab(tab, { counts, quick: 0 })
  expect([count('all'), count('running'), count('failed'), count('unviewed')]).toEqual([9, 3, 0, undefined])
})
