import { isNotFound } from '@/core/http/ApiError'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { PushPostponed } from './PushPostponed'

/** The server id of the goal that a record refers to; `undefined` if the goal no longer exists. */
export async function resolveSyncedGoalId(goalId: string | null | undefined): Promise<string | undefined> {
  if (!goalId) return undefined
  const { serverId, hasCreation } = await goalRepository.getSyncInfo(goalId)
  if (!serverId && hasCreation) throw new PushPostponed('关联目标尚未同步，推送延后')
  return serverId
}

/** Sends a record with its goal. If another device has deleted the goal, the record is sent without one. */
export async function withGoal<T>(goalId: string | undefined, send: (goalId?: string) => Promise<T>): Promise<T> {
  try {
    return await send(goalId)
  } catch (failure) {
    if (goalId && isNotFound(failure)) return send()
    throw failure
  }
}
