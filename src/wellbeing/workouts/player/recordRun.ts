import { toast } from 'sonner'
import { shouldSendLater } from '@/core/http/classifyError'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { db, type OutboxItem } from '@/localdata/db'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { WorkoutApi, type WorkoutReward, type WorkoutSessionRecord } from '@/services/WorkoutApi'
import type { RunResult } from './WorkoutRun'

/** How long to wait for the response, which may contain a reward. */
const RESPONSE_TIMEOUT_MS = 5000

/** Saves a run in the history and resolves to its reward. A run of zero seconds isn't saved. */
export async function recordRun(
  todoId: string | undefined,
  { plan, seconds, done, hasReachedEnd }: RunResult,
): Promise<WorkoutReward | undefined> {
  if (seconds <= 0) return undefined
  const record: WorkoutSessionRecord = {
    clientId: generateUuid(),
    planId: plan.id,
    todoId: todoId ?? null,
    date: toLocalDateKey(),
    plannedSeconds: plan.plannedSeconds ?? 0,
    actualSeconds: seconds,
    completedSteps: done.length,
    totalSteps: plan.steps.length,
    completed: hasReachedEnd,
    stepLogs: { completedStepIndexes: [...done] },
  }
  // The run is stored on the device first: many users train without a signal, and close the app after the last set.
  const kept = await keepForLater(record)
  const sending = sendKept(record, kept)
  try {
    // Without a copy on the device, only the response says whether the run was saved, so there is no time limit.
    const answer = await (kept ? waitAtMost(RESPONSE_TIMEOUT_MS, sending) : sending)
    if (!answer) toast.success('训练记录已保存在本机，联网后自动同步')
    else toast.success(hasReachedEnd && todoId ? '训练完成，已自动打卡' : '训练记录已保存')
    return answer?.reward
  } catch (failure) {
    appLogger.error('[Workout] record session failed', { error: failureText(failure) })
    if (kept && shouldSendLater(failure)) toast.success('训练记录已保存在本机，联网后自动同步')
    else toast.error('训练记录保存失败')
    return undefined
  }
}

async function keepForLater(record: WorkoutSessionRecord): Promise<OutboxItem | undefined> {
  try {
    const idempotencyKey = `workout-session:${record.clientId}`
    return await enqueueOfflineWrite({ entity: 'workout-session', action: 'create', payload: record, idempotencyKey })
  } catch (failure) {
    appLogger.error('[Workout] 训练记录无法留在本机', { error: failureText(failure) })
    return undefined
  }
}

/** Sends the run. When the server responds, however late, removes the copy on the device. */
async function sendKept(record: WorkoutSessionRecord, kept: OutboxItem | undefined) {
  const forget = () => kept && db.outbox.delete(kept.id)
  try {
    const answer = await send(record)
    await forget()
    return answer
  } catch (failure) {
    if (!shouldSendLater(failure)) await forget()
    throw failure
  }
}

async function send(record: WorkoutSessionRecord): Promise<{ reward?: WorkoutReward }> {
  const { todoId } = record
  // `todoId` may be the device's id of a todo that was created offline. The server knows only its own id.
  const knownId = todoId && ((await todoRepository.getServerId(todoId)) ?? todoId)
  return WorkoutApi.createSession({ ...record, todoId: knownId })
}

export const sendWaitingRun: SendOutboxItem = ({ payload }) => send(payload as WorkoutSessionRecord)
