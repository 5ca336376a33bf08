import { createStore, type StoreApi } from 'zustand/vanilla'

export interface RunState {
  /** The duration of the exercise. This and the next two fields are in seconds. */
  length: number
  remaining: number
  /** The time that was really practised, without parts of a meditation that were skipped. */
  practised: number
  isRunning: boolean
}

/** Defines how the state of an exercise changes with time. */
export interface Course<State extends RunState> {
  begin: (length: number) => State
  start: (state: State, now: number) => State
  /** Called every second while the exercise is running. */
  tick: (state: State, now: number) => State
  /** Brings the state up to date between two ticks, for example when the user pauses. */
  settle: (state: State, now: number) => State
}

export type RunStatus = 'idle' | 'running' | 'paused' | 'completed'

export function statusOf({ isRunning, remaining, length }: RunState): RunStatus {
  if (isRunning) return 'running'
  if (remaining <= 0) return 'completed'
  return remaining === length ? 'idle' : 'paused'
}

/**
 * Runs one exercise, which can be paused and restarted. `report` gets the practised seconds of each run, but never 0.
 */
export class PracticeRun<State extends RunState> {
  readonly store: StoreApi<State>
  private timer: ReturnType<typeof setInterval> | undefined
  private isReported = false

  constructor(
    private readonly course: Course<State>,
    length: number,
    private readonly report: (seconds: number) => void,
  ) {
    this.store = createStore(() => course.begin(length))
  }

  /** Also resumes after a pause. */
  readonly start = (): void => {
    if (this.timer !== undefined) return
    this.set({ ...this.course.start(this.store.getState(), Date.now()), isRunning: true })
    this.timer = setInterval(() => this.pass(this.course.tick), 1000)
    document.addEventListener('visibilitychange', this.catchUp)
  }

  readonly pause = (): void => {
    if (this.timer === undefined) return
    this.pass(this.course.settle)
    this.halt()
  }

  readonly stop = (): void => {
    this.end()
    this.setLength(this.store.getState().length)
  }

  readonly again = (): void => {
    this.stop()
    this.start()
  }

  readonly setLength = (length: number): void => {
    this.isReported = false
    this.set(this.course.begin(length))
  }

  /** Call this when the user chooses another exercise or leaves the page. */
  readonly end = (): void => {
    this.pause()
    this.tell()
  }

  readonly change = (next: (state: State) => State): void => {
    this.catchUp()
    this.set(next(this.store.getState()))
  }

  /** Timers are delayed while the page is hidden, so the state is updated when it becomes visible. */
  private readonly catchUp = (): void => {
    if (this.timer !== undefined) this.pass(this.course.settle)
  }

  private pass(course: Course<State>['tick']): void {
    this.set(course(this.store.getState(), Date.now()))
    if (this.store.getState().remaining > 0) return
    this.halt()
    this.tell()
  }

  private halt(): void {
    clearInterval(this.timer)
    this.timer = undefined
    document.removeEventListener('visibilitychange', this.catchUp)
    this.set({ ...this.store.getState(), isRunning: false })
  }

  private tell(): void {
    const { practised } = this.store.getState()
    if (this.isReported || practised <= 0) return
    this.isReported = true
    this.report(practised)
  }

  private set(state: State): void {
    this.store.setState(state, true)
  }
}
