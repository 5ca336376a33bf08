import { useStore } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { createStore } from 'zustand/vanilla'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { durableStore } from '@/core/storage/durableStore'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { getCurrentUserId } from '@/localdata/currentUser'
import {
  INITIAL_COUNTDOWN,
  isCounting,
  newCountdownFor,
  resetState,
  sessionSoFar,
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

let lastStored = ''

/**
 * Writes the countdown to localStorage, and also to `durableStore` unless only the seconds have changed. Phones may
 * kill an app in the background before the browser has written localStorage to the disk.
 */
const durableStorage = createJSONStorage<unknown>(() => ({
  getItem: (name) => keyValueStore.read(name),
  setItem: (name, text) => {
    // `remaining` changes every second. It isn't written to `durableStore` each time, because a restart computes it
    // from the end time.
    const stored = text.replace(/"remaining":\d+/, '')
    if (stored === lastStored) return void keyValueStore.write(name, text)
    lastStored = stored
    try {
      durableStore.write(name, text)
    } catch {
      // Storage is full or forbidden: the countdown then lives only as long as the app is open.
    }
  },
  removeItem: (name) => keyValueStore.remove(name),
}))

/**
 * Incremented when the countdown is reset or gets another todo. A response that arrives later for the earlier countdown
 * is then ignored.
 */
let binding = 0

/**
 * The state of the app's only focus countdown. `countdownClock` updates it every second and runs the side effects:
 * alarm, window title, screen wake lock and phone notifications.
 */
export const CountdownStore = createStore<CountdownState & CountdownOperations>()(
  persist(
    (set, get) => ({
      ...INITIAL_COUNTDOWN,
      setSession: (input) => {
        const state = get()
        const session = sessionSoFar(state)
        if (state.active && state.todoId && state.todoId !== input.todoId && session)
          void recordFocusSession(state.todoId, { ...session, status: 'interrupted' })
        binding += 1
        set(newCountdownFor(input))
      },
      clearTodoBinding: () => {
        if (get().active) return
        const { todoId, todoTitle, pomodoroCount, ringtoneId, ringtoneEnabled, vibrationEnabled } = INITIAL_COUNTDOWN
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
        // A countdown at zero starts again with its full length. Otherwise it would end at once and be recorded a
        // second time.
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
      stop: () => endOnce(() => end(sessionSoFar(get()), () => ({ ...resetState(get()), pomodoroIndex: 1 }))),
      skipRest: async () => {
        if (get().phase === 'resting') await endOnce(() => end(sessionSoFar(get()), () => resetState(get())))
      },
      restart: () => {
        binding += 1
        set({ ...resetState(get()), pendingCompletion: null, ...(get().mode !== 'stopwatch' && { pomodoroIndex: 1 }) })
      },
      dismissCompletion: () => set({ pendingCompletion: null }),
    }),
    {
      name: COUNTDOWN_STORAGE_KEY,
      version: 0,
      storage: durableStorage,
      merge: (stored, fresh) => {
        const state = { ...fresh, ...(stored as Partial<CountdownState>) }
        return state.userId && state.userId !== getCurrentUserId() ? fresh : state
      },
    },
  ),
)

/**
 * Set while a countdown is being ended. A second tap on stop, or the clock reaching zero, waits for this promise
 * instead of ending the countdown twice.
 */
let ending: Promise<void> | undefined

export function endOnce(run: () => Promise<void>): Promise<void> {
  ending ??= run().finally(() => (ending = undefined))
  return ending
}

/**
 * When a countdown ends, it waits at most this long until the server has recorded it. Otherwise a server that doesn't
 * answer would block the timer for a minute.
 */
const RECORD_AT_MOST_MS = 3_000

/**
 * Records the session on the server, then applies `next`, unless the countdown was reset or got another todo meanwhile.
 */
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

/** Drops the countdown unless it belongs to `userId`, the user who is signed in now. */
export function dropCountdownOfOtherUser(userId: string): void {
  const { userId: owner } = CountdownStore.getState()
  if (owner && owner !== userId) forgetCountdown()
}

function forgetCountdown(): void {
  binding += 1
  CountdownStore.setState(INITIAL_COUNTDOWN)
}

// A sign-out removes the countdown. Otherwise its alarm would later show the todo's title to others. If the session
// only expires, the countdown continues.
onSessionEnd('drafts', forgetCountdown)

export const useCountdown = <Value>(select: (state: CountdownState & CountdownOperations) => Value): Value =>
  useStore(CountdownStore, select)
