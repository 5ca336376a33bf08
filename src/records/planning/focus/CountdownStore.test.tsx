import { beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/core/http/ApiError'
import { setWindowTitle } from '@/core/pages/windowTitle'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { recoverLostEntries } from '@/core/storage/durableStore'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { changeTodos } from '../todos/data/todoLists'
import { startCountdownClock } from './countdownClock'
import type { CountdownState } from './countdownRules'
import { CountdownStore, dropCountdownOfOtherUser } from './CountdownStore'
import { formatCountdownClock } from './formatCountdownClock'
import { openFocusForTodo, useFocusConflictStore } from './openFocusForTodo'

const createSession = vi.spyOn(TodosApi, 'createSession').mockResolvedValue(undefined)
const countdown = () => CountdownStore.getState()

type Fields = Record<string, unknown>
/** What was sent to the server. The times and ids are checked in `recordFocusSession.test.tsx`. */
const recorded = () =>
  createSession.mock.calls.map(([todoId, { clientId: _id, endedAt: _end, ...body }]: [string, Fields]) => ({
    todoId,
    ...body,
  }))

vi.useFakeTimers({ shouldAdvanceTime: false })
startCountdownClock()

beforeEach(() => {
  createSession.mockClear()
  localStorage.setItem('userId', 'ann')
  countdown().setSession({ todoId: 'walk', todoTitle: '散步', focusMode: 'pomodoro', pomodoroCount: 2 })
  createSession.mockClear()
})

test('a focus is followed by its rest, and after that the next focus is ready to start', async () => {
  setWindowTitle('待办')
  countdown().start()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(document.title).toBe('岚汐记 - 24:59')
  await vi.advanceTimersByTimeAsync(1_499_000)
  expect(countdown()).toMatchObject({ phase: 'resting', remaining: 300, pomodoroIndex: 2, active: true })
  await vi.advanceTimersByTimeAsync(300_000)
  expect(countdown()).toMatchObject({ phase: 'idle', remaining: 1500, pomodoroIndex: 2, active: false })
  expect(document.title).toBe('待办')
  expect(recorded()).toEqual([
    { todoId: 'walk', status: 'completed', mode: 'pomodoro', plannedSeconds: 1500, actualSeconds: 1500 },
    { todoId: 'walk', status: 'completed', mode: 'rest', plannedSeconds: 300, actualSeconds: 300 },
  ])
})

test('a second tap on stop records nothing more', async () => {
  countdown().start()
  await vi.advanceTimersByTimeAsync(600_000)
  countdown().stop()
  countdown().stop()
  await vi.advanceTimersByTimeAsync(0)
  expect(recorded()).toMatchObject([{ status: 'interrupted', plannedSeconds: 1500, actualSeconds: 600 }])
})

test('a countdown shows the new title of its todo, and ends if the todo is deleted', async () => {
  countdown().start()
  const before = { id: 'walk', title: '散步', date: '2026-05-01' } as Todo
  void changeTodos([{ before, after: { ...before, title: '去江边散步' } }], () => Promise.resolve())
  expect(countdown()).toMatchObject({ todoTitle: '去江边散步', phase: 'running' })

  vi.spyOn(TodosApi, 'getById').mockResolvedValue({ ...before, title: '去公园散步' })
  // The assistant has changed the todo.
  recordsChanged('todos')
  await vi.advanceTimersByTimeAsync(1_000)
  expect(countdown()).toMatchObject({ todoTitle: '去公园散步', phase: 'running' })

  vi.mocked(TodosApi.getById).mockRejectedValue(new ApiError('待办不存在', 404))
  // Another device has deleted the todo, and the user returns to this one.
  window.dispatchEvent(new Event('focus'))
  await vi.advanceTimersByTimeAsync(1_000)
  expect(countdown().active).toBe(false)
})

test('the countdown of a todo created offline follows the todo when it gets its id from the server', async () => {
  countdown().setSession({ todoId: 'local_1', todoTitle: '散步' })
  countdown().start()
  vi.spyOn(TodosApi, 'getById').mockResolvedValue({ id: 'walk', title: '散步' } as Todo)
  recordsChanged('todos')
  await vi.advanceTimersByTimeAsync(1_000)
  expect(countdown()).toMatchObject({ todoId: 'walk', phase: 'running' })
})

test('a countdown stopped within its first second is not recorded', async () => {
  countdown().start()
  countdown().stop()
  await vi.advanceTimersByTimeAsync(0)
  expect([recorded(), countdown().phase]).toEqual([[], 'idle'])
})

test('a countdown that ended while the phone slept is recorded with the time at which it ended', async () => {
  countdown().start()
  const endedAt = new Date(countdown().targetEndTime).toISOString()
  vi.setSystemTime(Date.now() + 2 * 3600_000)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(createSession.mock.calls).toMatchObject([['walk', { endedAt }]])
})

test('a countdown ends on time although the server does not answer', async () => {
  countdown().start()
  createSession.mockReturnValueOnce(new Promise(() => undefined))
  await vi.advanceTimersByTimeAsync(1_500_000)
  expect(countdown()).toMatchObject({ phase: 'resting', remaining: 300 })
})

test('a paused countdown keeps its time, and the next user starts without a countdown', async () => {
  countdown().start()
  await vi.advanceTimersByTimeAsync(60_000)
  countdown().pause()
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(countdown().remaining).toBe(1440)
  countdown().stop()
  expect(countdown().phase).toBe('idle')
  dropCountdownOfOtherUser('ben')
  expect(countdown()).toMatchObject({ todoId: null, todoTitle: '' })
})

test('opening a todo asks first while another countdown runs, even one without a todo', () => {
  const push = vi.fn()
  countdown().clearTodoBinding()
  openFocusForTodo('read', { push })
  expect(push).toHaveBeenCalledWith('/focus?todoId=read')
  countdown().start()
  openFocusForTodo('read', { push })
  expect(push).toHaveBeenCalledOnce()
  expect(useFocusConflictStore.getState().conflict).toEqual({ requestedTodoId: 'read', activeTodoTitle: '专注' })
})

/** Writes to localStorage what another tab of the app would write. */
function otherTab(changes: Partial<CountdownState>): void {
  const record = JSON.parse(localStorage.getItem('velmorine-countdown')!) as { state: CountdownState }
  localStorage.setItem('velmorine-countdown', JSON.stringify({ ...record, state: { ...record.state, ...changes } }))
}

test('a pause in another tab pauses this one too, and a session that the other tab completed is not recorded again', async () => {
  countdown().start()
  await vi.advanceTimersByTimeAsync(60_000)
  otherTab({ phase: 'paused', targetEndTime: 0, remaining: 1440 })
  window.dispatchEvent(new StorageEvent('storage', { key: 'velmorine-countdown' }))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(countdown()).toMatchObject({ phase: 'paused', remaining: 1440 })

  countdown().start()
  await vi.advanceTimersByTimeAsync(1_439_000)
  // This tab has not received the storage event yet.
  otherTab({ phase: 'resting', remaining: 300, targetEndTime: Date.now() + 300_000, pomodoroIndex: 2 })
  await vi.advanceTimersByTimeAsync(2_000)
  expect(countdown()).toMatchObject({ phase: 'resting', pomodoroIndex: 2 })
  expect(recorded()).toEqual([])
})

test.each([
  [59.2, '01:00'],
  [3600, '1:00:00'],
  [3725, '1:02:05'],
  [-3, '00:00'],
])('%d seconds read %s', (seconds, text) => expect(formatCountdownClock(seconds)).toBe(text))

test('signing out ends the countdown and removes the title of its todo from storage', async () => {
  countdown().start()
  clearAtSessionEnd('drafts')
  expect(countdown()).toMatchObject({ active: false, todoTitle: '' })
  expect(localStorage.getItem('velmorine-countdown')).not.toContain('散步')
})

test('a countdown continues after the browser was killed and started again', async () => {
  countdown().start()
  const { targetEndTime } = countdown()
  await vi.advanceTimersByTimeAsync(5_000)
  vi.useRealTimers()
  await new Promise((resolve) => setTimeout(resolve, 50))
  // The browser was killed before it had written localStorage to the disk.
  localStorage.clear()
  localStorage.setItem('userId', 'ann')
  expect(await recoverLostEntries().inTime).toContain('velmorine-countdown')
  await CountdownStore.persist.rehydrate()
  expect(countdown()).toMatchObject({ phase: 'running', todoTitle: '散步', targetEndTime })
  vi.useFakeTimers()
})
