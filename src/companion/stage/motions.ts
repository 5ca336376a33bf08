import type { CompanionId } from '../companions'
import type { PoseName } from './poses'

/** What a companion can be asked to do at the composer. */
export type CompanionMotion =
  | 'listen'
  | 'think'
  | 'answer'
  | 'reply'
  | 'work'
  | 'speak'
  | 'quote'
  | 'notice'
  | 'save'
  | 'celebrate'
  | 'idle'

interface MotionPlan {
  pose: PoseName
  /** How long the motion lasts. Without `ms` it lasts as long as its cause: `listen` ends with the recording. */
  ms?: number
  /**
   * The pose after `ms`. When a reply begins, for example, the companion first waves and then writes until the reply is
   * complete. Without `after`, it keeps its pose.
   */
  after?: PoseName
}

const MOTIONS: Record<CompanionMotion, MotionPlan> = {
  listen: { pose: 'listen' },
  think: { pose: 'read' },
  answer: { pose: 'wave', ms: 4_800, after: 'write' },
  reply: { pose: 'write' },
  work: { pose: 'write' },
  speak: { pose: 'speak' },
  quote: { pose: 'point', ms: 4_000 },
  notice: { pose: 'warn', ms: 4_000 },
  save: { pose: 'keep', ms: 4_800 },
  celebrate: { pose: 'celebrate', ms: 4_000 },
  idle: { pose: 'lean', ms: 3_600 },
}

export const motionPlan = (motion: CompanionMotion): MotionPlan => MOTIONS[motion]

/** How long the companion takes to stand up. The whale is faster than the others. */
export const riseMs = (id: CompanionId): number => (id === 'whale' ? 1_450 : 1_814)
export const SETTLE_MS = 1_450
