import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { sendOrKeep } from '@/localdata/outbox/sendOrKeep'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { WorkoutApi, type WorkoutReward, type WorkoutSessionRecord } from '@/services/WorkoutApi'
import type { RunResult } from './WorkoutRun'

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
  try {
    const answer = await sendOrKeep('workout-session', record, send)
    if (!answer) toast.success('训练记录已保存在本机，联网后自动同步')
    else toast.success(hasReachedEnd && todoId ? '训练完成，已自动打卡' : '训练记录已保存')
    return answer?.reward
  } catch (failure) {
    appLogger.error('[Workout] record session failed', { error: failureText(failure) })
    toast.error('训练记录保存失败')
    return undefined
  }
}

async function send(record: WorkoutSessionRecord): Promise<{ reward?: WorkoutReward }> {
  const { todoId } = record
  // `todoId` may be the device's id of a todo that was created offline. The server knows only its own id.
  const knownId = todoId && ((await todoRepository.getServerId(todoId)) ?? todoId)
  return WorkoutApi.createSession({ ...record, todoId: knownId })
}

export const sendWaitingRun: SendOutboxItem = ({ payload }) => send(payload as WorkoutSessionRecord)
