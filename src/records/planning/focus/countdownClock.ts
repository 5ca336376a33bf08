import { acquireScreenWakeLock, releaseScreenWakeLock } from '@/core/device/wakeLock'
import { isDesktopWeb } from '@/core/platform/platform'
import { runExclusive } from '@/core/storage/runExclusive'
import { onTodoChanges } from '../todos/data/todoLists'
import { armPhoneAlarm, startPhoneNotices } from './alarm/phoneNotices'
import { prepareCountdownEnd, ringCountdownEnd } from './alarm/ringCountdownEnd'
import { beatWhileHidden } from './beatWhileHidden'
import { afterRunOut, isCounting, runOut, wholeSeconds, type CountdownState } from './countdownRules'
import { COUNTDOWN_STORAGE_KEY, CountdownStore, end, endOnce } from './CountdownStore'
import { showTimeInTitle } from './countdownTitle'
import { formatCountdownClock } from './formatCountdownClock'
import { RingtoneSettingsStore } from './ringtoneSettings'

let clock: ReturnType<typeof setInterval> | undefined

/** Starts the clock once for the whole run, and catches up with what the last one left. */
export function startCountdownClock(): void {
  if (clock) return
  clock = setInterval(tick, 1000)
  beatWhileHidden(() => isCounting(CountdownStore.getState()), tick)
  // Another tab paused or ended it: this one would go on counting, and write that down.
  window.addEventListener('storage', ({ key }) => {
    if (key === COUNTDOWN_STORAGE_KEY) void CountdownStore.persist.rehydrate()
  })
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible' && isCounting(CountdownStore.getState())) keepScreenOn()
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
    if (renamed) CountdownStore.setState({ todoTitle: renamed.title })
  })
  startPhoneNotices()
  const last = CountdownStore.getState()
  if (isCounting(last)) prepareCountdownEnd(last)
  tick()
}

function keepScreenOn(): void {
  if (RingtoneSettingsStore.getState().keepScreenAwakeEnabled) void acquireScreenWakeLock('countdown')
}

/** The seconds are always read from the clock, so a timer that slept has lost nothing. */
function tick(): void {
  const state = CountdownStore.getState()
  if (!isCounting(state)) return
  const { mode, startedAt, targetEndTime } = state
  if (mode === 'stopwatch' ? !startedAt : !targetEndTime) return
  const remaining = wholeSeconds(mode === 'stopwatch' ? Date.now() - startedAt : targetEndTime - Date.now())
  if (mode !== 'stopwatch' && !remaining) void endOnce(() => completePhase(state))
  else if (remaining !== state.remaining) CountdownStore.setState({ remaining })
}

/** The time of a focus, or of a rest, has run out. Of several tabs that see it, one rings and records. */
async function completePhase(due: CountdownState): Promise<void> {
  await runExclusive('countdown-end', async () => {
    await CountdownStore.persist.rehydrate()
    const state = CountdownStore.getState()
    if (state.phase !== due.phase || state.targetEndTime !== due.targetEndTime) return
    ringCountdownEnd(state)
    await end(runOut(state), () => afterRunOut(state))
  })
}
