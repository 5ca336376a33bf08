import { isNotFound } from '@/core/http/ApiError'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { PushPostponed } from './PushPostponed'

/** The server's id of a goal that a record names; nothing when that goal is gone. */
export async function resolveSyncedGoalId(goalId: string | null | undefined): Promise<string | undefined> {
  if (!goalId) return undefined
  const { serverId, hasCreation } = await goalRepository.getStanding(goalId)
  if (!serverId && hasCreation) throw new PushPostponed('关联目标尚未同步，推送延后')
  return serverId
}

/** Writes a record under its goal. When the goal was deleted elsewhere, what the user wrote stands on its own. */
export async function withGoal<T>(goalId: string | undefined, send: (goalId?: string) => Promise<T>): Promise<T> {
  try {
    return await send(goalId)
  } catch (failure) {
    if (goalId && isNotFound(failure)) return send()
    throw failure
  }
}
