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
  stop: () => void
  skipRest: () => void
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
 * The state of the app's only focus countdown. `countdownClock` updates it every second and runs the side effects:
 * alarm, window title, screen wake lock and phone notifications.
 */
export const CountdownStore = createStore<CountdownState & CountdownOperations>()(
  persist(
    (set, get) => ({
      ...INITIAL_COUNTDOWN,
      setSession: (input) => {
        const state = get()
        const session = state.active && state.todoId !== input.todoId ? sessionSoFar(state) : null
        endPhase(session && { ...session, status: 'interrupted' }, newCountdownFor(input))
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
      stop: () => endPhase(sessionSoFar(get()), { ...resetState(get()), pomodoroIndex: 1 }),
      skipRest: () => {
        if (get().phase === 'resting') endPhase(sessionSoFar(get()), resetState(get()))
      },
      restart: () => {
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

/** Ends the countdown or its current phase, and records the session if the countdown has a todo. */
export function endPhase(session: FocusSession | null, next: Partial<CountdownState>): void {
  const { todoId, todoTitle } = CountdownStore.getState()
  // Doesn't wait for the server: if the app were closed meanwhile, the countdown would end again at the next start, and
  // be recorded twice.
  if (todoId && session) void recordFocusSession({ id: todoId, title: todoTitle }, session)
  CountdownStore.setState(next)
}

/** Drops the countdown unless it belongs to `userId`, the user who is signed in now. */
export function dropCountdownOfOtherUser(userId: string): void {
  const { userId: owner } = CountdownStore.getState()
  if (owner && owner !== userId) forgetCountdown()
}

function forgetCountdown(): void {
  CountdownStore.setState(INITIAL_COUNTDOWN)
}

// A sign-out removes the countdown. Otherwise its alarm would later show the todo's title to others. If the session
// only expires, the countdown continues.
onSessionEnd('drafts', forgetCountdown)

export const useCountdown = <Value>(select: (state: CountdownState & CountdownOperations) => Value): Value =>
  useStore(CountdownStore, select)
