import { beforeEach, expect, test, vi } from 'vitest'
import { setWindowTitle } from '@/core/pages/windowTitle'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { recoverLostEntries } from '@/core/storage/lastingStore'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { changeTodos } from '../todos/data/todoLists'
import { startCountdownClock } from './countdownClock'
import type { CountdownState } from './countdownRules'
import { CountdownStore, giveCountdownTo } from './CountdownStore'
import { formatCountdownClock } from './formatCountdownClock'
import { openFocusForTodo, useFocusConflictStore } from './openFocusForTodo'

const createSession = vi.spyOn(TodosApi, 'createSession').mockResolvedValue(undefined)
const countdown = () => CountdownStore.getState()
const recorded = () => createSession.mock.calls.map(([todoId, body]) => ({ todoId, ...body }))

vi.useFakeTimers({ shouldAdvanceTime: false })
startCountdownClock()

beforeEach(() => {
  createSession.mockClear()
  localStorage.setItem('userId', 'ann')
  countdown().setSession({ todoId: 'walk', todoTitle: '散步', focusMode: 'pomodoro', pomodoroCount: 2 })
  createSession.mockClear()
})

test('a focus is followed by its rest, and the rest by the next focus', async () => {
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

test('a second tap on stop records nothing more, and a late answer leaves the next todo alone', async () => {
  countdown().start()
  await vi.advanceTimersByTimeAsync(600_000)
  let answer = () => undefined as void
  createSession.mockReturnValueOnce(new Promise<void>((resolve) => (answer = resolve)))
  const stops = [countdown().stop(), countdown().stop()]
  countdown().setSession({ todoId: 'read', todoTitle: '读书', estimatedSeconds: 60 })
  countdown().start()
  answer()
  await Promise.all(stops)
  expect(countdown()).toMatchObject({ todoId: 'read', phase: 'running' })
  expect(recorded()[0]).toMatchObject({ status: 'interrupted', plannedSeconds: 1500, actualSeconds: 600 })
})

test('a todo that gets another name while it counts is called so from then on', () => {
  countdown().start()
  const before = { id: 'walk', title: '散步', date: '2026-05-01' } as Todo
  void changeTodos([{ before, after: { ...before, title: '去江边散步' } }], () => Promise.resolve())
  expect(countdown()).toMatchObject({ todoTitle: '去江边散步', phase: 'running' })
})

test('what was broken off before its first second leaves no record', async () => {
  countdown().start()
  await countdown().stop()
  expect([recorded(), countdown().phase]).toEqual([[], 'idle'])
})

test('a server that does not answer holds the timer for three seconds at most', async () => {
  countdown().start()
  createSession.mockReturnValueOnce(new Promise(() => undefined))
  await vi.advanceTimersByTimeAsync(1_500_000)
  expect(countdown().phase).toBe('running')
  await vi.advanceTimersByTimeAsync(3_000)
  expect(countdown()).toMatchObject({ phase: 'resting', remaining: 300 })
})

test('a paused time stays, a failed record holds nothing up, the next user starts with none', async () => {
  countdown().start()
  await vi.advanceTimersByTimeAsync(60_000)
  countdown().pause()
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(countdown().remaining).toBe(1440)
  createSession.mockRejectedValueOnce(new Error('offline'))
  await countdown().stop()
  expect(countdown().phase).toBe('idle')
  giveCountdownTo('ben')
  expect(countdown()).toMatchObject({ todoId: null, todoTitle: '' })
})

test('also a focus without a todo is asked about before another takes its place', () => {
  const push = vi.fn()
  countdown().clearTodoBinding()
  openFocusForTodo('read', { push })
  expect(push).toHaveBeenCalledWith('/focus?todoId=read')
  countdown().start()
  openFocusForTodo('read', { push })
  expect(push).toHaveBeenCalledOnce()
  expect(useFocusConflictStore.getState().conflict).toEqual({ requestedTodoId: 'read', activeTodoTitle: '专注' })
})

/** What another tab of the app writes down. */
function otherTab(changes: Partial<CountdownState>): void {
  const record = JSON.parse(localStorage.getItem('velmorine-countdown')!) as { state: CountdownState }
  localStorage.setItem('velmorine-countdown', JSON.stringify({ ...record, state: { ...record.state, ...changes } }))
}

test('a pause in another tab holds here too, and what that tab has completed is not recorded again', async () => {
  countdown().start()
  await vi.advanceTimersByTimeAsync(60_000)
  otherTab({ phase: 'paused', targetEndTime: 0, remaining: 1440 })
  window.dispatchEvent(new StorageEvent('storage', { key: 'velmorine-countdown' }))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(countdown()).toMatchObject({ phase: 'paused', remaining: 1440 })

  countdown().start()
  await vi.advanceTimersByTimeAsync(1_439_000)
  // The news of it is still on its way.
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

test('nothing counts on, or rings with the name of a todo, for whoever has signed out', async () => {
  countdown().start()
  clearAtSessionEnd('drafts')
  expect(countdown()).toMatchObject({ active: false, todoTitle: '' })
  expect(localStorage.getItem('velmorine-countdown')).not.toContain('散步')
})

test('a browser killed in the middle of a focus counts on at its next start', async () => {
  countdown().start()
  const { targetEndTime } = countdown()
  await vi.advanceTimersByTimeAsync(5_000)
  vi.useRealTimers()
  await new Promise((resolve) => setTimeout(resolve, 50))
  // It had not written its own store to the disk.
  localStorage.clear()
  localStorage.setItem('userId', 'ann')
  expect(await recoverLostEntries().inTime).toContain('velmorine-countdown')
  await CountdownStore.persist.rehydrate()
  expect(countdown()).toMatchObject({ phase: 'running', todoTitle: '散步', targetEndTime })
  vi.useFakeTimers()
})
