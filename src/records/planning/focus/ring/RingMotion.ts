import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import type { CountdownPhase } from '../countdownRules'

export interface RingFace {
  seconds: number
  /** The seconds that a full ring stands for. */
  reference: number
  status: CountdownPhase
  isStopwatch: boolean
}

type Draw = (seconds: number, fraction: number, isRefilling: boolean) => void

const JUMP_SECONDS = 2
const REFILL_MS = 700

const isMoving = ({ status, isStopwatch }: RingFace): boolean => !isStopwatch && /running|resting/.test(status)
const clamp = (share: number): number => Math.min(1, Math.max(0, share))

/**
 * Animates the ring smoothly, although `show` only gets whole seconds. Each frame is drawn without React, so that no
 * component renders again.
 */
export class RingMotion {
  private face?: RingFace
  private frame = 0
  private anchor = { seconds: 0, at: 0 }
  private fraction = 1
  private refill?: { from: number; to: number; startedAt: number }

  constructor(private readonly draw: Draw) {}

  show(face: RingFace): void {
    const before = this.face
    const now = performance.now()
    if (before?.status === 'completed' && face.status === 'idle' && !prefersReducedMotion())
      this.refill = { from: face.isStopwatch ? this.fraction : 0, to: face.isStopwatch ? 0 : 1, startedAt: now }
    this.follow(face, now)
    this.face = face
    this.step()
  }

  stop(): void {
    cancelAnimationFrame(this.frame)
  }

  private follow(face: RingFace, now: number): void {
    const shown = this.secondsAt(now)
    const isNear = !!this.face && Math.abs(shown - face.seconds) <= JUMP_SECONDS
    const isLasting = isMoving(face) && !!this.face && isMoving(this.face)
    // When the countdown is paused, the ring stops where it is, not at a whole second. While the countdown runs, a late
    // call of `show` doesn't move the ring back.
    if (face.status === 'paused' && isNear) this.anchor = { seconds: shown, at: now }
    else if (isLasting && isNear) this.anchor = { seconds: Math.min(shown, face.seconds), at: now }
    else this.anchor = { seconds: face.seconds, at: now }
  }

  private secondsAt(now: number): number {
    const passed = this.face && isMoving(this.face) ? (now - this.anchor.at) / 1000 : 0
    return Math.max(0, this.anchor.seconds - passed)
  }

  private readonly step = (): void => {
    cancelAnimationFrame(this.frame)
    const face = this.face!
    const now = performance.now()
    const seconds = this.secondsAt(now)
    this.fraction = clamp(seconds / Math.max(1, face.reference))
    if (this.refill) {
      const { from, to, startedAt } = this.refill
      const share = clamp((now - startedAt) / REFILL_MS)
      this.fraction = from + (to - from) * (1 - (1 - share) ** 3)
      if (share === 1) this.refill = undefined
    }
    this.draw(seconds, this.fraction, !!this.refill)
    if (this.refill || isMoving(face)) this.frame = requestAnimationFrame(this.step)
  }
}
