import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { WorkoutApi, type WorkoutReward } from '@/services/WorkoutApi'
import type { RunResult } from './WorkoutRun'

/** Sends a run to the history; its reward comes back. What lasted no second is none. */
export async function recordRun(
  todoId: string | undefined,
  { plan, seconds, done, hasReachedEnd }: RunResult,
): Promise<WorkoutReward | undefined> {
  if (seconds <= 0) return undefined
  try {
    const { reward } = await WorkoutApi.createSession({
      clientId: generateUuid(),
      planId: plan.id,
      // One that was written without a link may have its number by now.
      todoId: todoId ? ((await todoRepository.getServerId(todoId)) ?? todoId) : null,
      date: toLocalDateKey(),
      plannedSeconds: plan.plannedSeconds ?? 0,
      actualSeconds: seconds,
      completedSteps: done.length,
      totalSteps: plan.steps.length,
      completed: hasReachedEnd,
      stepLogs: { completedStepIndexes: [...done] },
    })
    const isTodoDone = hasReachedEnd && todoId !== undefined
    if (isTodoDone) recordsChanged('todos')
    toast.success(isTodoDone ? '训练完成，已自动打卡' : '训练记录已保存')
    return reward
  } catch (failure) {
    appLogger.error('[Workout] record session failed', { error: failureText(failure) })
    toast.error('训练记录保存失败')
    return undefined
  }
}
