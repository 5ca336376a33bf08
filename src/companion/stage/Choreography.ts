import { motionPlan, SETTLE_MS, type CompanionMotion } from './motions'

export interface Situation {
  /** The companion is visible, and motion is allowed. */
  canMove: boolean
  /** The user is at the composer, so the companion stands up. */
  isWanted: boolean
  /** The motion that fits what happens in the chat. */
  motion?: CompanionMotion
  /** Identifies the event behind `motion`. A new key plays the same motion again. */
  cueKey?: string
  /** The companion stands up only for this motion, and lies down right after it. */
  isPassing?: boolean
  riseMs: number
}

export interface Scene {
  phase: 'rest' | 'rising' | 'stand' | 'settling'
  motion?: CompanionMotion
}

const DWELL_MS = 5_000
const IDLE_AFTER_MS = 7_000
const IDLE_SPREAD_MS = 9_000

/** Decides when the companion stands up, moves and lies down again. The style sheets then animate the drawing. */
export class Choreography {
  private scene: Scene = { phase: 'rest' }
  private situation?: Situation
  /** The `cueKey` whose motion was played last. */
  private answered?: string
  /** The current motion was started by `react`, for example a warning. The end of a reply must not interrupt it. */
  private isReaction = false
  private timers: Partial<Record<'phase' | 'motion' | 'dwell' | 'idle', ReturnType<typeof setTimeout>>> = {}
  private readonly listeners = new Set<() => void>()

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }
  readonly current = () => this.scene

  /** Called whenever something in `situation` has changed. */
  follow(situation: Situation): void {
    const wasPassing = this.situation?.isPassing
    this.situation = situation
    if (!situation.canMove) return this.stop()
    const { isWanted, motion, cueKey = motion } = situation
    const { phase } = this.scene
    if (motion) {
      if (cueKey === this.answered) return
      this.answered = cueKey
      this.play(motion)
      return
    }
    const wasAnswering = this.answered !== undefined
    this.answered = undefined
    if (wasAnswering && !this.isReaction) this.endMotion()
    if (isWanted) {
      this.cancel('dwell')
      if (phase === 'rest') this.pass('rising', situation.riseMs, 'stand')
      else if (phase === 'settling') this.show({ phase: 'stand' })
    } else this.cancel('idle')
    if (wasPassing && !isWanted && phase === 'stand') this.lieDown()
    else this.wait()
  }

  /** Plays a motion for an event on the page, in place of any other motion. */
  readonly react = (motion: CompanionMotion): void => {
    if (!this.situation?.canMove) return
    this.play(motion)
    this.isReaction = true
  }

  stop(): void {
    for (const name of ['phase', 'motion', 'dwell', 'idle'] as const) this.cancel(name)
    this.answered = undefined
    if (this.scene.phase !== 'rest' || this.scene.motion) this.show({ phase: 'rest', motion: undefined })
  }

  private play(motion: CompanionMotion): void {
    for (const name of ['phase', 'motion', 'dwell', 'idle'] as const) this.cancel(name)
    this.isReaction = false
    this.show({ phase: 'stand', motion })
    const { ms } = motionPlan(motion)
    if (ms) this.after('motion', ms, () => this.endMotion())
  }

  private endMotion(): void {
    this.cancel('motion')
    const { motion } = this.situation ?? {}
    // After a short motion, such as a warning, the companion goes on thinking or writing for as long as the chat does.
    if (motion && !motionPlan(motion).ms) return this.play(motion)
    if (this.scene.motion) this.show({ motion: undefined })
    this.wait()
  }

  /**
   * Called when nothing happens: the companion then moves a little now and then while the composer is in use, and lies
   * down otherwise.
   */
  private wait(): void {
    const { situation, scene, timers } = this
    if (!situation || scene.phase !== 'stand' || scene.motion || situation.motion) return
    if (!situation.isWanted && !timers.dwell) this.after('dwell', DWELL_MS, () => this.lieDown())
    if (situation.isWanted && !timers.idle)
      this.after('idle', IDLE_AFTER_MS + Math.random() * IDLE_SPREAD_MS, () => this.play('idle'))
  }

  private lieDown(): void {
    this.cancel('dwell')
    this.cancel('idle')
    this.pass('settling', SETTLE_MS, 'rest')
  }

  private pass(phase: 'rising' | 'settling', ms: number, next: 'stand' | 'rest'): void {
    this.show({ phase })
    this.after('phase', ms, () => {
      this.show({ phase: next })
      this.wait()
    })
  }

  private show(change: Partial<Scene>): void {
    if (change.phase && change.phase !== this.scene.phase) this.cancel('phase')
    this.scene = { ...this.scene, ...change }
    for (const listener of this.listeners) listener()
  }

  private after(name: keyof Choreography['timers'], ms: number, act: () => void): void {
    this.timers[name] = setTimeout(() => {
      this.timers[name] = undefined
      act()
    }, ms)
  }

  private cancel(name: keyof Choreography['timers']): void {
    clearTimeout(this.timers[name])
    this.timers[name] = undefined
  }
}
