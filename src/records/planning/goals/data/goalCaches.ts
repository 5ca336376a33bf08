import { fetchAndCache, writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { deleteQueryCacheEntry, readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { GoalsApi, type Goal } from '@/services/GoalsApi'

/** The cached goals that several screens share. A change made on this device is shown in all of them at once. */

const schema = 1

/** Saves of goals that the server hasn't answered yet. */
const openSaves = new Set<Promise<unknown>>()

export const GOAL_LIST: LocalFirstQuery<Goal[]> = {
  key: ['goals', 'list'],
  schema,
  fetcher: async () => {
    // While a goal is being saved, the server may still return its old texts.
    await Promise.allSettled(openSaves)
    return GoalsApi.getAll()
  },
  offlineFallback: () => GoalsApi.getAll(),
}

export const goalDetail = (id: string | undefined): LocalFirstQuery<Goal> => ({
  key: ['goals', 'detail', { id: id ?? 'none' }],
  schema,
  fetcher: () => GoalsApi.getById(id!),
  offlineFallback: () => GoalsApi.getById(id!),
  enabled: !!id,
})

/**
 * Updates the cached copies of a goal that was changed here. `id` is the id with which the goal was opened. If the goal
 * was created offline, a sync may have replaced this id since.
 */
export async function showChangedGoal(id: string, goal: Goal): Promise<void> {
  await writeLocalFirstAndNotify(goalDetail(id).key, goal, { schema })
  await changeGoalList((goals) => goals.map((each) => (each.id === goal.id || each.id === id ? goal : each)))
}

/** Shows the new texts of a goal in the list while they are being saved. */
export function showUnsavedGoal(goal: Goal, saving: Promise<unknown>): void {
  openSaves.add(saving)
  void saving.finally(() => openSaves.delete(saving))
  void changeGoalList((goals) => goals.map((each) => (each.id === goal.id ? goal : each)))
}

export async function showNewGoal(goal: Goal): Promise<void> {
  await writeLocalFirstAndNotify(goalDetail(goal.id).key, goal, { schema })
  await changeGoalList((goals) => [goal, ...goals.filter(({ id }) => id !== goal.id)])
}

export async function forgetGoal(...ids: string[]): Promise<void> {
  for (const id of ids) await deleteQueryCacheEntry(goalDetail(id).key)
  await changeGoalList((goals) => goals.filter(({ id }) => !ids.includes(id)))
}

/** Loads a goal again. Offline, it comes from the device's database, with the changes made here. */
export async function refreshGoal(id: string): Promise<Goal> {
  const goal = await fetchAndCache(goalDetail(id), { dedupe: false })
  notifyLocalFirstInvalidation('goals')
  return goal
}

export async function changeGoalList(change: (goals: Goal[]) => Goal[]): Promise<void> {
  const known = await readQueryCache<Goal[]>(GOAL_LIST.key, { schema })
  if (known) await writeLocalFirstAndNotify(GOAL_LIST.key, change(known.payload), { schema })
}
