import { createStore } from 'zustand/vanilla'
import { acquireScreenWakeLock, releaseScreenWakeLock } from '@/core/device/wakeLock'
import { setBackgroundPlaybackActive, updateNowPlaying } from '@/media/audio/backgroundPlayback'
import { closeTones, playTones } from '@/media/audio/playTones'
import type { WorkoutPlan, WorkoutStep } from '@/services/WorkoutApi'
import type { VoiceGuide } from '@/wellbeing/mindfulness/voice/VoiceGuide'
import { startVoiceKeepAlive, stopVoiceKeepAlive } from '@/wellbeing/mindfulness/voice/voiceKeepAlive'
import { CourseMusic } from './CourseMusic'
import { leadIn, MAX_LEAD_IN_SECONDS } from './leadIn'
import { buildSegments, passSegments, repetitionAt, targetReps, type WorkoutSegment } from './segments'
import { Stopwatch } from './Stopwatch'

export interface RunState {
  plan: WorkoutPlan
  segments: readonly WorkoutSegment[]
  status: 'ready' | 'playing' | 'paused' | 'completed'
  /** The index of the current segment. A segment is the preparation, the work or the rest of one set. */
  at: number
  /** The remaining time of the segment in whole seconds. */
  remaining: number
  /** 3, 2 or 1 before a set starts. */
  countdown: number | undefined
  /** The time since the start in whole seconds, without pauses. */
  elapsed: number
  /** Indexes of the steps of which at least one whole set was done, in the order they were done. */
  done: readonly number[]
  isVoiceOn: boolean
  isMusicOn: boolean
}

/** How far a run has come. */
export type RunProgress = Pick<RunState, 'at' | 'elapsed' | 'done'>

export interface RunResult {
  /** The course as it was played. It may have been changed since. */
  plan: WorkoutPlan
  seconds: number
  done: readonly number[]
  hasReachedEnd: boolean
}

const OWNER = 'workout'
const TICK_MS = 250
/** The last seconds of a segment, which are counted aloud. */
const LAST_SECONDS = 5
const beep = (frequency: number, length: number, volume = 0.18): void => playTones([{ frequency, length, volume }])

const restLine = (seconds: number): string => `休息 ${seconds} 秒`

/**
 * The server signs media URLs anew every day. The signatures are ignored when comparing courses, so that unchanged
 * pictures aren't reloaded and videos don't start again.
 */
const unsigned = (plan: WorkoutPlan): string => JSON.stringify(plan).replace(/("https?:[^"?]*)\?[^"]*/g, '$1')

/**
 * Runs a course with the preparation, work and rest of each set, together with its voice, tones and music. Uses the
 * system clock: after the phone has slept, the run continues at the set that is due.
 */
export class WorkoutRun {
  readonly store
  private readonly inSegment = new Stopwatch()
  private readonly inRun = new Stopwatch()
  private readonly music = new CourseMusic()
  private timer: ReturnType<typeof setInterval> | undefined
  /** Changing this number stops the countdown before a set, for example when the user pauses. */
  private turn = 0
  private lastBeep = 0
  private lastSaid = 0
  private hasSaidRest = false
  /** The course of the last update, without URL signatures. */
  private seen = ''

  constructor(
    /**
     * The course as it was last loaded. If its segments have changed, a run in progress continues with the old version.
     */
    private latest: WorkoutPlan,
    private readonly onlyStep: number | undefined,
    private readonly voice: VoiceGuide,
    private readonly onCompleted: (result: RunResult) => void,
  ) {
    this.store = createStore<RunState>(() => ({
      plan: latest,
      segments: buildSegments(latest, onlyStep),
      status: 'ready',
      at: 0,
      remaining: 1,
      countdown: undefined,
      elapsed: 0,
      done: [],
      isVoiceOn: true,
      isMusicOn: true,
    }))
  }

  /** Call this when a picture was generated or the course was changed elsewhere. */
  readonly update = (plan: WorkoutPlan): void => {
    this.latest = plan
    const text = unsigned(plan)
    if (text === this.seen) return
    this.seen = text
    const { status, segments } = this.state
    const next = buildSegments(plan, this.onlyStep)
    const isUnderWay = status === 'playing' || status === 'paused'
    if (!isUnderWay || JSON.stringify(next) === JSON.stringify(segments)) this.set({ plan, segments: next })
    this.prepareVoice()
  }

  /** Call this in the event handler of the tap. Phones refuse to play audio that starts later. */
  readonly start = (): void => {
    beep(660, 0.06, 0.001)
    this.begin()
    beep(880, 0.16)
  }

  readonly again = (): void => this.begin()

  /** Call this if a reload has interrupted the run. The run then waits until the user resumes it. */
  readonly restore = ({ at, elapsed, done }: RunProgress): void => {
    const segment = this.state.segments[at]
    // The course may have been shortened since.
    if (!segment) return
    this.inRun.set(elapsed)
    this.set({ status: 'paused', at, elapsed, done, remaining: Math.max(1, segment.duration) })
  }

  readonly pause = (): void => {
    if (this.state.status !== 'playing') return
    this.halt('paused')
  }

  readonly resume = (): void => {
    if (this.state.status !== 'paused') return
    this.go()
    this.speak()
  }

  /** Goes to the next step, not just to the next set. */
  readonly skip = (): void => {
    const { segments, at } = this.state
    const { stepIndex } = this.segment
    const next = segments.findIndex((segment, place) => place > at && segment.stepIndex !== stepIndex)
    this.voice.cancel()
    if (next < 0) this.complete()
    else this.enter(next)
  }

  /** Goes back one segment. */
  readonly back = (): void => {
    this.voice.cancel()
    const { segments, at, isVoiceOn } = this.state
    // With the voice off, a preparation of 0 seconds ends at once, and the set that the user wants to leave would
    // start again. So the preparation is skipped.
    const skipsPreparation = !isVoiceOn && segments[at - 1]?.duration === 0
    if (at > 0) this.enter(Math.max(0, at - (skipsPreparation ? 2 : 1)))
  }

  readonly toggleVoice = (): void => {
    const isVoiceOn = !this.state.isVoiceOn
    this.set({ isVoiceOn })
    if (isVoiceOn) {
      this.prepareVoice()
      this.speak()
    } else {
      this.voice.cancel()
      this.turn += 1
      // Without the voice, the preparation has a fixed duration. So it starts again from the beginning.
      if (this.segment.kind === 'prep') this.enter(this.state.at)
    }
    // Before the start, another sound may still be using the phone's media controls, so they aren't changed yet.
    if (this.state.status !== 'ready') this.holdDevice()
  }

  readonly toggleMusic = (): void => {
    const isMusicOn = !this.state.isMusicOn
    this.music.mute(!isMusicOn)
    this.set({ isMusicOn })
  }

  /** Ends the run early. */
  readonly quit = (): RunResult => {
    this.halt('paused')
    return this.resultOf(false)
  }

  /** Call this when the user leaves the page. Stops all sounds. */
  readonly leave = (): void => {
    if (this.state.status === 'playing') this.halt('paused')
    this.turn += 1
    this.voice.cancel()
    this.music.release()
    closeTones()
  }

  private get state(): RunState {
    return this.store.getState()
  }
  private get segment(): WorkoutSegment {
    const { segments, at } = this.state
    return segments[Math.min(at, segments.length - 1)]!
  }
  private get step(): WorkoutStep {
    return this.state.plan.steps[this.segment.stepIndex]!
  }

  private begin(): void {
    const plan = this.latest
    this.inRun.set(0)
    this.set({ plan, segments: buildSegments(plan, this.onlyStep), at: 0, elapsed: 0, done: [] })
    this.go()
    this.enter(0)
  }

  private go(): void {
    this.inRun.start()
    this.inSegment.start()
    this.set({ status: 'playing' })
    this.timer ??= setInterval(this.tick, TICK_MS)
    document.addEventListener('visibilitychange', this.tick)
    this.music.play(this.state.plan.music?.url)
    this.holdDevice()
  }

  private halt(status: 'paused' | 'completed'): void {
    this.inRun.pause()
    this.inSegment.pause()
    clearInterval(this.timer)
    this.timer = undefined
    document.removeEventListener('visibilitychange', this.tick)
    this.turn += 1
    this.voice.cancel()
    this.music.pause()
    this.set({ status, countdown: undefined, elapsed: Math.floor(this.inRun.seconds) })
    this.holdDevice()
  }

  private complete(): void {
    this.halt('completed')
    playTones([
      { frequency: 880, length: 0.18, volume: 0.18 },
      { frequency: 1046, start: 0.16, length: 0.25, volume: 0.18 },
    ])
    const result = this.resultOf(true)
    // The final screen shows the same rounded duration as the history.
    this.set({ elapsed: result.seconds })
    this.onCompleted(result)
  }

  private resultOf(hasReachedEnd: boolean): RunResult {
    const { plan, done } = this.state
    return { plan, seconds: Math.round(this.inRun.seconds), done, hasReachedEnd }
  }

  private readonly tick = (): void => {
    const { at, segments, isVoiceOn, remaining, elapsed } = this.state
    const { kind, duration } = this.segment
    const seconds = Math.floor(this.inRun.seconds)
    if (seconds !== elapsed) this.set({ elapsed: seconds })
    const gone = this.inSegment.seconds
    // With the voice on, `leadIntoSet` ends the preparation after the announcement.
    if (kind === 'prep' && isVoiceOn && gone <= MAX_LEAD_IN_SECONDS) return
    if (gone >= duration) {
      this.moveTo(passSegments(segments, at, gone))
      return
    }
    const left = Math.ceil(duration - gone)
    if (left <= 3 && left !== this.lastBeep) {
      this.lastBeep = left
      beep(660, 0.08, 0.14)
    }
    if (left === remaining) return
    this.set({ remaining: left })
    this.count()
  }

  private moveTo({ at, offset, steps }: ReturnType<typeof passSegments>): void {
    const { segments, done } = this.state
    if (steps.length) this.set({ done: [...new Set([...done, ...steps])] })
    const next = segments[at]
    if (next) {
      beep(next.kind === 'rest' ? 523 : 660, 0.14)
      this.enter(at, offset)
      return
    }
    // If the phone slept when the last set ended, the time after the set doesn't count.
    this.inRun.set(this.inRun.seconds - offset)
    this.complete()
  }

  private enter(at: number, offset = 0): void {
    this.turn += 1
    this.lastBeep = 0
    this.lastSaid = 0
    this.hasSaidRest = false
    this.inSegment.set(offset)
    this.set({ at, countdown: undefined })
    this.set({ remaining: Math.max(1, Math.ceil(this.segment.duration - offset)) })
    this.speak()
  }

  /** Speaks the announcement at the start of a segment. */
  private speak(): void {
    const { status, isVoiceOn } = this.state
    if (!isVoiceOn || status === 'ready' || status === 'completed') return
    const { kind, duration } = this.segment
    if (kind === 'rest' && !this.hasSaidRest) {
      this.hasSaidRest = true
      void this.voice.speak(restLine(duration))
    }
    const next = this.state.segments[this.state.at + 1]
    if (next?.kind === 'rest') this.voice.prefetchTts(restLine(next.duration))
    if (status !== 'playing') return
    if (kind === 'prep') void this.leadIntoSet()
    else this.count()
  }

  private async leadIntoSet(): Promise<void> {
    const turn = ++this.turn
    this.inSegment.set(0)
    const isReady = await leadIn({
      voice: this.voice,
      step: this.step,
      isCurrent: () => turn === this.turn,
      onCount: (countdown) => this.set({ countdown }),
    })
    if (isReady) this.moveTo(passSegments(this.state.segments, this.state.at + 1, 0))
  }

  /** Says the number of each repetition. Counts down the last five seconds of a rest or a timed set. */
  private count(): void {
    const { status, isVoiceOn, remaining } = this.state
    const { kind } = this.segment
    if (status !== 'playing' || !isVoiceOn || kind === 'prep') return
    const isCounted = kind === 'work' && this.step.type === 'reps'
    const number = isCounted ? repetitionAt(this.step, remaining) : remaining
    if (number === this.lastSaid || (!isCounted && number > LAST_SECONDS)) return
    this.lastSaid = number
    this.voice.announce(String(number))
  }

  /** Loads all recordings in advance, so that they play on time, even if the connection is lost. */
  private prepareVoice(): void {
    const { isVoiceOn, plan } = this.state
    if (!isVoiceOn) return
    for (const { voiceUrl } of plan.steps) this.voice.prefetchUrl(voiceUrl ?? undefined)
    this.voice.prefetchCue('start')
    const repetitions = plan.steps.map((step) => (step.type === 'reps' ? targetReps(step) : 0))
    const highest = Math.min(100, Math.max(LAST_SECONDS, ...repetitions))
    for (let count = 1; count <= highest; count++) this.voice.prefetchCount(String(count))
  }

  /** Keeps the screen on while the run is playing. With the voice on, playback also continues with the screen off. */
  private holdDevice(): void {
    const { status, isVoiceOn, plan } = this.state
    const isPlaying = status === 'playing'
    const isSpeaking = isPlaying && isVoiceOn
    void (isPlaying ? acquireScreenWakeLock(OWNER) : releaseScreenWakeLock(OWNER))
    if (isSpeaking) startVoiceKeepAlive()
    else stopVoiceKeepAlive()
    void setBackgroundPlaybackActive(isSpeaking, OWNER)
    const route = `/workout/play?id=${encodeURIComponent(plan.id)}`
    void updateNowPlaying({ playing: isSpeaking, title: `训练中 · ${plan.title}`, route })
  }

  private set(changes: Partial<RunState>): void {
    this.store.setState(changes)
  }
}
