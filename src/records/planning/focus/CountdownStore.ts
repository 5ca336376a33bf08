import { useStore } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { createStore } from 'zustand/vanilla'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { lastingStore } from '@/core/storage/lastingStore'
import { getCurrentUserId } from '@/localdata/currentUser'
import {
  boundTo,
  brokenOff,
  FRESH,
  isCounting,
  rewound,
  type AlertSettings,
  type CountdownMode,
  type CountdownSessionInput,
  type CountdownState,
} from './countdownRules'
import { recordFocusSession, type FocusSession } from './recordFocusSession'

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

export const COUNTDOWN_STORAGE_KEY = 'velmorine-countdown'

let lastKept = ''

/** Phones end an app that counts in the background, and the browser may not have written the start yet. */
const lastingStorage = createJSONStorage<unknown>(() => ({
  getItem: (name) => keyValueStore.read(name),
  setItem: (name, text) => {
    // What is left follows from the clock, and changes every second.
    const kept = text.replace(/"remaining":\d+/, '')
    if (kept === lastKept) return void keyValueStore.write(name, text)
    lastKept = kept
    try {
      lastingStore.write(name, text)
    } catch {
      // Full or forbidden: then it counts as long as the app is open.
    }
  },
  removeItem: (name) => keyValueStore.remove(name),
}))

/** Raised with every new binding: an answer for the last one changes nothing any more. */
let binding = 0

/**
 * The one focus countdown of the app. `countdownClock` lets its time pass, and does what else a change brings with it:
 * the alarm, the window's title, the screen that stays on, the phone's notifications.
 */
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
        set(boundTo(input))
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
      },
      pause: () => {
        if (get().phase === 'running') set({ phase: 'paused', targetEndTime: 0, startedAt: 0 })
      },
      stop: () => endOnce(() => end(brokenOff(get()), () => ({ ...rewound(get()), pomodoroIndex: 1 }))),
      skipRest: async () => {
        if (get().phase === 'resting') await endOnce(() => end(brokenOff(get()), () => rewound(get())))
      },
      restart: () => {
        binding += 1
        set({ ...rewound(get()), pendingCompletion: null, ...(get().mode !== 'stopwatch' && { pomodoroIndex: 1 }) })
      },
      dismissCompletion: () => set({ pendingCompletion: null }),
    }),
    {
      name: COUNTDOWN_STORAGE_KEY,
      version: 0,
      storage: lastingStorage,
      merge: (stored, fresh) => {
        const state = { ...fresh, ...(stored as Partial<CountdownState>) }
        return state.userId && state.userId !== getCurrentUserId() ? fresh : state
      },
    },
  ),
)

/** One end at a time: a second tap, or the clock, waits for the first. */
let ending: Promise<void> | undefined

export function endOnce(run: () => Promise<void>): Promise<void> {
  ending ??= run().finally(() => (ending = undefined))
  return ending
}

/** A server that does not answer would hold the timer for a minute. */
const RECORD_AT_MOST_MS = 3_000

/** Records what was done, then goes on, unless another todo was bound meanwhile. */
export async function end(session: FocusSession | null, next: () => Partial<CountdownState>): Promise<void> {
  const ended = binding
  const { todoId } = CountdownStore.getState()
  if (todoId && session)
    await Promise.race([
      recordFocusSession(todoId, session),
      new Promise((resolve) => setTimeout(resolve, RECORD_AT_MOST_MS)),
    ])
  if (ended === binding) CountdownStore.setState(next())
}

/** The device has another user now: what the last one counted is dropped. */
export function giveCountdownTo(userId: string): void {
  const { userId: owner } = CountdownStore.getState()
  if (owner && owner !== userId) forgetCountdown()
}

function forgetCountdown(): void {
  binding += 1
  CountdownStore.setState(FRESH)
}

// A sign-out ends the alarm and removes the todo's name. With a session that only ran out, the countdown goes on.
onSessionEnd('drafts', forgetCountdown)

export const useCountdown = <Value>(select: (state: CountdownState & CountdownOperations) => Value): Value =>
  useStore(CountdownStore, select)
