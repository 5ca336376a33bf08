import { acquireScreenWakeLock, releaseScreenWakeLock } from '@/core/device/wakeLock'
import { isNotFound } from '@/core/http/ApiError'
import { isDesktopWeb } from '@/core/platform/platform'
import { isLocalId } from '@/core/storage/localIds'
import { runExclusive } from '@/core/storage/runExclusive'
import { subscribeAnyChange } from '@/localdata/queryCache/recordsChanged'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { onTodoChanges } from '../todos/data/todoLists'
import { armPhoneAlarm, startPhoneNotices } from './alarm/phoneNotices'
import { prepareCountdownEnd, ringCountdownEnd } from './alarm/ringCountdownEnd'
import { completedSession, isCounting, stateAfterEnd, wholeSeconds, type CountdownState } from './countdownRules'
import { COUNTDOWN_STORAGE_KEY, CountdownStore, endPhase } from './CountdownStore'
import { showTimeInTitle } from './countdownTitle'
import { formatCountdownClock } from './formatCountdownClock'
import { RingtoneSettingsStore } from './ringtoneSettings'
import { tickWhileHidden } from './tickWhileHidden'

let clock: ReturnType<typeof setInterval> | undefined

/** Starts the clock when the app starts. A countdown that was running when the app was closed continues. */
export function startCountdownClock(): void {
  if (clock) return
  clock = setInterval(tick, 1000)
  tickWhileHidden(() => isCounting(CountdownStore.getState()), tick)
  // Another tab has changed the countdown, for example paused it. Without reading it again, this tab would continue the
  // old one and overwrite the change.
  window.addEventListener('storage', ({ key }) => {
    if (key === COUNTDOWN_STORAGE_KEY) void CountdownStore.persist.rehydrate()
  })
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) return
    if (isCounting(CountdownStore.getState())) keepScreenOn()
    void followTodo()
  })
  CountdownStore.subscribe((state, before) => {
    if (isDesktopWeb()) showTimeInTitle(isCounting(state) ? formatCountdownClock(state.remaining) : undefined)
    if (isCounting(state) === isCounting(before)) return
    if (!isCounting(state)) return void releaseScreenWakeLock('countdown')
    armPhoneAlarm()
    prepareCountdownEnd(state)
    keepScreenOn()
  })
  onTodoChanges((changes) => {
    const { todoId } = CountdownStore.getState()
    const renamed = changes.find(({ before }) => before?.id === todoId)?.after
    if (renamed) showTodo(renamed)
  })
  subscribeAnyChange(() => void followTodo())
  window.addEventListener('focus', () => void followTodo())
  startPhoneNotices()
  const last = CountdownStore.getState()
  if (isCounting(last)) prepareCountdownEnd(last)
  tick()
}

function showTodo({ id: todoId, title: todoTitle }: Todo): void {
  const { pendingCompletion } = CountdownStore.getState()
  CountdownStore.setState({
    todoId,
    todoTitle,
    pendingCompletion: pendingCompletion && { ...pendingCompletion, todoId, todoTitle },
  })
}

/**
 * The assistant or another device may have renamed or deleted the todo. A todo created offline gets another id when it
 * is synced.
 */
async function followTodo(): Promise<void> {
  const { todoId, active, pendingCompletion, restart } = CountdownStore.getState()
  if (!todoId || !(active || pendingCompletion)) return
  const isStillBound = () => CountdownStore.getState().todoId === todoId
  try {
    const todo = await TodosApi.getById(todoId)
    if (isStillBound()) showTodo(todo)
  } catch (failure) {
    // The server may not know a todo yet that was created offline.
    if (!isNotFound(failure) || isLocalId(todoId)) return
    // The time of a deleted todo can't be recorded. But on the focus page the user decides when to stop.
    if (isStillBound() && !location.pathname.startsWith('/focus')) restart()
  }
}

function keepScreenOn(): void {
  if (RingtoneSettingsStore.getState().keepScreenAwakeEnabled) void acquireScreenWakeLock('countdown')
}

/**
 * Computes the seconds from the current time instead of counting calls, so a throttled or suspended timer loses
 * nothing.
 */
function tick(): void {
  const state = CountdownStore.getState()
  if (!isCounting(state)) return
  const { mode, startedAt, targetEndTime } = state
  if (mode === 'stopwatch' ? !startedAt : !targetEndTime) return
  const remaining = wholeSeconds(mode === 'stopwatch' ? Date.now() - startedAt : targetEndTime - Date.now())
  if (mode !== 'stopwatch' && !remaining) void completePhase(state)
  else if (remaining !== state.remaining) CountdownStore.setState({ remaining })
}

/**
 * Called when the time of a focus or a rest is up. If several tabs are open, only one of them rings and records the
 * session.
 */
async function completePhase(due: CountdownState): Promise<void> {
  await runExclusive('countdown-end', async () => {
    await CountdownStore.persist.rehydrate()
    const state = CountdownStore.getState()
    if (state.phase !== due.phase || state.targetEndTime !== due.targetEndTime) return
    ringCountdownEnd(state)
    endPhase(completedSession(state), stateAfterEnd(state))
  })
}
