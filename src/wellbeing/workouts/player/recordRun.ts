import { toast } from 'sonner'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { WorkoutApi, type WorkoutReward, type WorkoutSessionRecord } from '@/services/WorkoutApi'
import type { RunResult } from './WorkoutRun'

/** Sends a run to the history; its reward comes back. What lasted no second is none. */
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
  try {
    const reward = await send(record)
    toast.success(hasReachedEnd && todoId ? '训练完成，已自动打卡' : '训练记录已保存')
    return reward
  } catch (failure) {
    appLogger.error('[Workout] record session failed', { error: failureText(failure) })
    if (shouldUseLocalFallback(failure) && (await keepForLater(record)))
      toast.success('训练记录已保存在本机，联网后自动同步')
    else toast.error('训练记录保存失败')
    return undefined
  }
}

async function send(record: WorkoutSessionRecord): Promise<WorkoutReward | undefined> {
  const { todoId, completed } = record
  // One that was written without a link may have its number by now.
  const knownId = todoId && ((await todoRepository.getServerId(todoId)) ?? todoId)
  const { reward } = await WorkoutApi.createSession({ ...record, todoId: knownId })
  if (completed && todoId) recordsChanged('todos')
  return reward
}

/** Many train where there is no signal, and nobody does it all once more for the history. */
async function keepForLater(record: WorkoutSessionRecord): Promise<boolean> {
  try {
    const idempotencyKey = `workout-session:${record.clientId}`
    await enqueueOfflineWrite({ entity: 'workout-session', action: 'create', payload: record, idempotencyKey })
    return true
  } catch (failure) {
    appLogger.error('[Workout] 训练记录无法留在本机', { error: failureText(failure) })
    return false
  }
}

export const sendWaitingRun: SendOutboxItem = ({ payload }) => send(payload as WorkoutSessionRecord)
