import { useStore } from 'zustand'
import { persist } from 'zustand/middleware'
import { createStore } from 'zustand/vanilla'
import { acquireScreenWakeLock, releaseScreenWakeLock } from '@/core/device/wakeLock'
import { borrowWindowTitle } from '@/core/pages/windowTitle'
import { isDesktopWeb } from '@/core/platform/platform'
import { deviceStorage } from '@/core/storage/deviceStorage'
import { runExclusive } from '@/core/storage/runExclusive'
import { getCurrentUserId } from '@/localdata/currentUser'
import { formatCountdownClock } from './formatCountdownClock'
import { recordFocusSession, type FocusSession } from './recordFocusSession'
import { RingtoneSettingsStore } from './ringtoneSettings'

export const DEFAULT_FOCUS_SECONDS = 1500
export const DEFAULT_REST_SECONDS = 300
export const POMODORO_FOCUS_SECONDS = 1500

export type CountdownMode = 'free' | 'pomodoro' | 'stopwatch'
export type CountdownPhase = 'idle' | 'running' | 'paused' | 'resting' | 'completed'

export interface CountdownState {
  /** True while something runs, rests or is paused. */
  active: boolean
  todoId: string | null
  todoTitle: string
  mode: CountdownMode
  phase: CountdownPhase
  totalSeconds: number
  /** What is left; of a stopwatch, what was counted. */
  remaining: number
  restSeconds: number
  /** The end of what counts down, in milliseconds since 1970; else 0. It, not `remaining`, is what survives a restart. */
  targetEndTime: number
  /** Of a stopwatch that runs; else 0. */
  startedAt: number
  pomodoroIndex: number
  pomodoroCount: number
  /** The todo's own way to ring; null follows the settings. */
  ringtoneId: string | null
  ringtoneEnabled: boolean | null
  vibrationEnabled: boolean | null
  pendingCompletion: { todoId: string; todoTitle: string; seconds: number; kind: 'completed' } | null
  /** Whose countdown this is: the next user of the device starts with none. */
  userId: string | null
}

export interface CountdownSessionInput {
  todoId: string
  todoTitle: string
  pomodoroCount?: number | null
  pomodoroMode?: string | null
  focusMode?: string | null
  estimatedSeconds?: number | null
  ringtoneId?: string | null
  ringtoneEnabled?: boolean | null
  vibrationEnabled?: boolean | null
}

/** The fields of a todo that a countdown goes by. */
export type TodoForFocus = Omit<CountdownSessionInput, 'todoId' | 'todoTitle'> & { id: string; title: string }

type AlertSettings = Pick<CountdownState, 'ringtoneId' | 'ringtoneEnabled' | 'vibrationEnabled'>

interface CountdownOperations {
  setSession: (input: CountdownSessionInput) => void
  clearTodoBinding: () => void
  updateAlertSettings: (settings: Partial<AlertSettings>) => void
  updateTime: (seconds: number) => void
  updateRestTime: (seconds: number) => void
  switchMode: (mode: CountdownMode, seconds: number) => void
  start: () => void
  pause: () => void
  stop: () => Promise<void>
  skipRest: () => Promise<void>
  restart: () => void
  dismissCompletion: () => void
}

/** How the end of a countdown is announced. */
export interface CountdownAlarm {
  /** A countdown starts: the last alarm is forgotten. */
  arm: () => void
  /** Nothing is to ring any more. */
  cancel: () => void
  /** The time is up. */
  ring: (state: CountdownState) => void
}

let alarm: CountdownAlarm | undefined
export const registerCountdownAlarm = (next: CountdownAlarm): void => void (alarm = next)

const FRESH: CountdownState = {
  active: false,
  todoId: null,
  todoTitle: '',
  mode: 'free',
  phase: 'idle',
  totalSeconds: DEFAULT_FOCUS_SECONDS,
  remaining: DEFAULT_FOCUS_SECONDS,
  restSeconds: DEFAULT_REST_SECONDS,
  targetEndTime: 0,
  startedAt: 0,
  pomodoroIndex: 1,
  pomodoroCount: 0,
  ringtoneId: null,
  ringtoneEnabled: null,
  vibrationEnabled: null,
  pendingCompletion: null,
  userId: null,
}

const MODES: Partial<Record<string, CountdownMode>> = { pomodoro: 'pomodoro', rest: 'pomodoro', stopwatch: 'stopwatch' }
const STORAGE_KEY = 'velmorine-countdown'
const isCounting = ({ active, phase }: CountdownState): boolean => active && /running|resting/.test(phase)
const wholeSeconds = (milliseconds: number): number => Math.max(0, Math.ceil(milliseconds / 1000))

/** What has been done when a countdown is broken off here. */
function brokenOff({ mode, phase, totalSeconds, restSeconds, remaining }: CountdownState): FocusSession | null {
  if (mode === 'stopwatch') return { status: 'completed', mode, plannedSeconds: remaining, actualSeconds: remaining }
  const status = 'interrupted'
  if (phase === 'resting')
    return { status, mode: 'rest', plannedSeconds: restSeconds, actualSeconds: restSeconds - remaining }
  return phase === 'running' || phase === 'paused'
    ? { status, mode, plannedSeconds: totalSeconds, actualSeconds: totalSeconds - remaining }
    : null
}

const keepScreenOn = (): void => {
  if (RingtoneSettingsStore.getState().keepScreenAwakeEnabled) void acquireScreenWakeLock('countdown')
}
const letScreenSleep = (): void => void releaseScreenWakeLock('countdown')

/** Back to the start of the mode; the todo stays. */
const rewound = ({ mode, totalSeconds }: CountdownState): Partial<CountdownState> => ({
  phase: 'idle',
  active: false,
  targetEndTime: 0,
  ...(mode === 'stopwatch' ? { remaining: 0, startedAt: 0 } : { remaining: totalSeconds }),
})

/** Raised with every new binding: an answer for the last one changes nothing any more. */
let binding = 0

const quiet = (): void => {
  alarm?.cancel()
  letScreenSleep()
}

/** The one focus countdown of the app. It goes by the clock, so a closed app loses no time. */
export const CountdownStore = createStore<CountdownState & CountdownOperations>()(
  persist(
    (set, get) => ({
      ...FRESH,
      setSession: (input) => {
        const state = get()
        const session = brokenOff(state)
        if (state.active && state.todoId && state.todoId !== input.todoId && session)
          void recordFocusSession(state.todoId, { ...session, status: 'interrupted' })
        binding += 1
        quiet()
        const mode = MODES[input.focusMode ?? input.pomodoroMode ?? ''] ?? 'free'
        const free = input.estimatedSeconds && input.estimatedSeconds > 0 ? input.estimatedSeconds : null
        const length = { pomodoro: POMODORO_FOCUS_SECONDS, stopwatch: 0, free: free ?? DEFAULT_FOCUS_SECONDS }[mode]
        set({
          ...FRESH,
          todoId: input.todoId,
          todoTitle: input.todoTitle,
          mode,
          totalSeconds: length,
          remaining: length,
          pomodoroCount: input.pomodoroCount ?? 0,
          ringtoneId: input.ringtoneId ?? null,
          ringtoneEnabled: input.ringtoneEnabled ?? null,
          vibrationEnabled: input.vibrationEnabled ?? null,
          userId: getCurrentUserId(),
        })
      },
      clearTodoBinding: () => {
        if (get().active) return
        const { todoId, todoTitle, pomodoroCount, ringtoneId, ringtoneEnabled, vibrationEnabled } = FRESH
        set({ todoId, todoTitle, pomodoroCount, ringtoneId, ringtoneEnabled, vibrationEnabled })
      },
      updateAlertSettings: (settings) => {
        if (get().todoId) set(settings)
      },
      updateTime: (seconds) => {
        if (get().phase === 'idle') set({ totalSeconds: seconds, remaining: seconds })
      },
      updateRestTime: (restSeconds) => set({ restSeconds }),
      switchMode: (mode, seconds) => {
        if (get().phase !== 'idle' || get().mode === mode) return
        const length = mode === 'stopwatch' ? 0 : seconds
        set({ mode, totalSeconds: length, remaining: length, startedAt: 0 })
      },
      start: () => {
        const { mode, totalSeconds } = get()
        if (isCounting(get())) return
        alarm?.arm()
        // What has run out begins anew: it would end, and be recorded, a second time.
        const remaining = get().remaining || totalSeconds
        const time = remaining * 1000
        set({
          active: true,
          phase: 'running',
          remaining,
          pendingCompletion: null,
          userId: getCurrentUserId(),
          ...(mode === 'stopwatch' ? { startedAt: Date.now() - time } : { targetEndTime: Date.now() + time }),
        })
        keepScreenOn()
      },
      pause: () => {
        if (get().phase !== 'running') return
        set({ phase: 'paused', targetEndTime: 0, startedAt: 0 })
        quiet()
      },
      stop: () => endOnce(() => end(brokenOff(get()), () => ({ ...rewound(get()), pomodoroIndex: 1 }))),
      skipRest: async () => {
        if (get().phase === 'resting') await endOnce(() => end(brokenOff(get()), () => rewound(get())))
      },
      restart: () => {
        binding += 1
        set({ ...rewound(get()), pendingCompletion: null, ...(get().mode !== 'stopwatch' && { pomodoroIndex: 1 }) })
        letScreenSleep()
      },
      dismissCompletion: () => set({ pendingCompletion: null }),
    }),
    {
      name: STORAGE_KEY,
      version: 0,
      storage: deviceStorage,
      merge: (stored, fresh) => {
        const state = { ...fresh, ...(stored as Partial<CountdownState>) }
        return state.userId && state.userId !== getCurrentUserId() ? fresh : state
      },
    },
  ),
)

/** One end at a time: a second tap, or the clock, waits for the first. */
let ending: Promise<void> | undefined

function endOnce(run: () => Promise<void>): Promise<void> {
  ending ??= run().finally(() => (ending = undefined))
  return ending
}

/** Records what was done, then goes on, unless another todo was bound meanwhile. */
async function end(session: FocusSession | null, next: () => Partial<CountdownState>): Promise<void> {
  const ended = binding
  const { todoId } = CountdownStore.getState()
  if (todoId && session) await recordFocusSession(todoId, session)
  if (ended !== binding) return
  CountdownStore.setState(next())
  if (!isCounting(CountdownStore.getState())) quiet()
}

/** The time of a focus, or of a rest, has run out. Of several tabs that see it, one rings and records. */
async function completePhase(due: CountdownState): Promise<void> {
  await runExclusive('countdown-end', async () => {
    await CountdownStore.persist.rehydrate()
    const state = CountdownStore.getState()
    if (state.phase !== due.phase || state.targetEndTime !== due.targetEndTime) return
    borrowWindowTitle()
    alarm?.ring(state)
    const { mode, phase, totalSeconds, restSeconds } = state
    const status = 'completed'
    if (phase === 'resting')
      await end({ status, mode: 'rest', plannedSeconds: restSeconds, actualSeconds: restSeconds }, () =>
        rewound(CountdownStore.getState()),
      )
    else await end({ status, mode, plannedSeconds: totalSeconds, actualSeconds: totalSeconds }, () => afterFocus(state))
  })
}

function afterFocus(state: CountdownState): Partial<CountdownState> {
  const { mode, restSeconds, totalSeconds, todoId, todoTitle, pomodoroIndex } = state
  if (mode === 'pomodoro')
    return {
      phase: 'resting',
      remaining: restSeconds,
      targetEndTime: Date.now() + restSeconds * 1000,
      pomodoroIndex: pomodoroIndex + 1,
    }
  return {
    phase: 'completed',
    active: false,
    remaining: 0,
    targetEndTime: 0,
    pendingCompletion: todoId ? { todoId, todoTitle, seconds: totalSeconds, kind: 'completed' } : null,
  }
}

function tick(): void {
  const state = CountdownStore.getState()
  if (!isCounting(state)) return
  const { mode, startedAt, targetEndTime } = state
  if (mode === 'stopwatch' ? !startedAt : !targetEndTime) return
  const remaining = wholeSeconds(mode === 'stopwatch' ? Date.now() - startedAt : targetEndTime - Date.now())
  if (mode !== 'stopwatch' && !remaining) void endOnce(() => completePhase(state))
  else if (remaining !== state.remaining) CountdownStore.setState({ remaining })
}

/** On a desktop the time stands in the window's title. */
const showInTitle = (state: CountdownState): void =>
  borrowWindowTitle(isCounting(state) ? `岚汐记 - ${formatCountdownClock(state.remaining)}` : undefined)

let clock: ReturnType<typeof setInterval> | undefined

/** Starts the clock once for the whole run, and catches up with what the last one left. */
export function startCountdownClock(): void {
  if (clock) return
  clock = setInterval(tick, 1000)
  // Another tab paused or ended it: this one would go on counting, and write that down.
  window.addEventListener('storage', ({ key }) => {
    if (key === STORAGE_KEY) void CountdownStore.persist.rehydrate()
  })
  if (isDesktopWeb()) CountdownStore.subscribe(showInTitle)
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible' && isCounting(CountdownStore.getState())) keepScreenOn()
  })
  tick()
}

/** The device has another user now: what the last one counted is nobody's. */
export function giveCountdownTo(userId: string): void {
  const { userId: owner } = CountdownStore.getState()
  if (!owner || owner === userId) return
  binding += 1
  quiet()
  CountdownStore.setState(FRESH)
}

export const useCountdown = <Value>(select: (state: CountdownState & CountdownOperations) => Value): Value =>
  useStore(CountdownStore, select)

/** What a todo says about its own focus. */
export function toCountdownSession(todo: TodoForFocus): CountdownSessionInput {
  const { id, title, pomodoroCount, pomodoroMode, focusMode, estimatedSeconds } = todo
  const { ringtoneId, ringtoneEnabled, vibrationEnabled } = todo
  const length = { pomodoroCount, pomodoroMode, focusMode, estimatedSeconds }
  return { todoId: id, todoTitle: title, ...length, ringtoneId, ringtoneEnabled, vibrationEnabled }
}
