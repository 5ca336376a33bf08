/*
 * Builds the history entry for an ended exercise and hands it to `sendOrKeep` together with the
 * API call. `sendWaitingPractice` makes the same call with the payload of an outbox item.
 */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { sendOrKeep } from '@/localdata/outbox/sendOrKeep'
import { MindfulnessApi, type MindfulnessExercise, type NewRelaxationSession } from './MindfulnessApi'

/** The name under which the bindings register `sendWaitingPractice`. */
export const PRACTICE_ENTITY = 'relaxation-session'

/** Adds an exercise that has just ended to the history. */
export function recordPractice({ id, type }: MindfulnessExercise, durationSeconds: number): void {
  // Taken now, so the entry keeps the real end time even if it is sent later.
  const endedAt = new Date().toISOString()
  const session = { clientId: generateUuid(), exerciseId: id, type, durationSeconds, endedAt }
  // Not awaited: callers continue at once, and a rejection is only logged.
  sendOrKeep(PRACTICE_ENTITY, session, MindfulnessApi.recordSession).catch((failure: unknown) =>
    appLogger.warn('[Mindfulness] 记录放松历史失败', { error: failureText(failure) }),
  )
}

export const sendWaitingPractice: SendOutboxItem = ({ payload }) =>
  MindfulnessApi.recordSession(payload as NewRelaxationSession)
