import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { keepUnchanged } from '@/localdata/queryCache/keepUnchanged'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { createTestServer } from '../../../server/testServer'
import { JobRow } from '../rows/JobRow'
import type { TaskListRowProps } from '../rows/TaskListRow'
import { useTaskList } from './useTaskList'

const drawn = vi.hoisted((): string[] => [])
vi.mock('../rows/TaskListRow', async (load) => {
  const { TaskListRow } = await load<typeof import('../rows/TaskListRow')>()
  return {
    TaskListRow(props: TaskListRowProps) {
      drawn.push(props.id)
      return <TaskListRow {...props} />
    },
  }
})

const server = createTestServer()
let userId: string

beforeEach(async () => {
  userId = (await signInTo(server)).id
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

const jobs = () => server.world.records.table<Partial<RemoteJob>>('remoteJobs')
const add = (title: string, status: RemoteJob['status'] = 'done', at = Date.now()) =>
  jobs().insert(userId, { title, status, createdAt: new Date(at).toISOString() })

test('after new tasks arrive, all loaded pages stay loaded, and a task deleted elsewhere disappears', async () => {
  for (let at = 1; at <= 80; at++) add(`第 ${at} 个`, 'done', Date.now() - at * 60_000)
  const { result } = renderHook(() => useTaskList())
  const titles = () => result.current.jobs?.map(({ title }) => title) ?? []
  await waitFor(() => expect(titles()).toHaveLength(50))
  act(() => result.current.loadMore())
  await waitFor(() => expect(titles()).toHaveLength(80))

  add('另一个新的')
  const { id } = add('新的')
  await act(() => RemoteJobsApi.setPinned(id, true))
  await waitFor(() => expect(titles()).toHaveLength(82))
  expect(new Set(titles()).size).toBe(82)
  jobs().remove(jobs().all(userId)[10]!)
  await act(() => result.current.refresh())
  expect(titles()).not.toContain('第 11 个')
  expect(titles()).toHaveLength(81)
})

test('offline, a list shows its cached tasks, and never those of another filter or user', async () => {
  add('报告', 'done')
  const show = (statuses?: string[]) => renderHook(() => useTaskList({ statuses })).result
  const first = show()
  await waitFor(() => expect(first.current.jobs).toHaveLength(1))
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  const [again, failed] = [show(), show(['failed'])]
  await waitFor(() => expect(again.current.jobs).toHaveLength(1))
  await waitFor(() => expect(failed.current.isLoading).toBe(false))
  expect(failed.current.jobs).toBeUndefined()
  localStorage.setItem('userId', 'somebody-else')
  const other = show()
  await waitFor(() => expect(other.current.isLoading).toBe(false))
  expect(other.current.jobs).toBeUndefined()
})

const job = (id: string, progress = 0): RemoteJob => ({
  id,
  title: id,
  status: 'running',
  progress,
  createdAt: '2026-03-12T05:52:00Z',
})

test('after polling, only the rows of changed tasks are rendered again', () => {
  const hold = () => undefined
  const list = (all: RemoteJob[]) =>
    all.map((each) => <JobRow key={each.id} job={each} isUnviewed={false} onHold={hold} />)
  const before = [job('a'), job('b')]
  const { rerender } = render(list(before))
  drawn.length = 0
  rerender(list(keepUnchanged(before, [job('a'), job('b', 50)])))
  expect(drawn).toEqual(['b'])
})

test('a long press opens the actions but not the task, and moving the finger cancels it', () => {
  vi.useFakeTimers()
  const onHold = vi.fn()
  const opened = vi.spyOn(window.history, 'pushState')
  render(<JobRow job={job('a')} isUnviewed={false} onHold={onHold} />)
  const row = screen.getByRole('button')
  const at = (clientX: number) => ({ touches: [{ clientX, clientY: 0 }] })
  fireEvent.touchStart(row, at(0))
  fireEvent.touchMove(row, at(9))
  vi.advanceTimersByTime(600)
  fireEvent.touchEnd(row)
  expect(onHold).not.toHaveBeenCalled()

  fireEvent.touchStart(row, at(0))
  vi.advanceTimersByTime(500)
  // Phones also fire a `contextmenu` event for a long press.
  fireEvent.contextMenu(row)
  // If `touchend` isn't prevented, the browser also fires a click, which could hit the sheet that has just opened.
  expect(fireEvent.touchEnd(row)).toBe(false)
  expect(onHold).toHaveBeenCalledOnce()

  fireEvent.touchStart(row, at(0))
  expect(fireEvent.touchEnd(row)).toBe(true)
  fireEvent.click(row)
  expect(opened).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
