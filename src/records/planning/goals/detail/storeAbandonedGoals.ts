import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { updateInCache } from '@/localdata/queryCache/removeFromCache'
import { GoalsApi, type Goal, type KeyResult } from '@/services/GoalsApi'
import { findServerIds, withServerIds } from '@/services/mergeKeyResults'
import { SyncEngine } from '@/sync/SyncEngine'
import { PageDrafts } from '../../../PageDrafts'
import { contentOf, isNewKeyResult, NEW_TEXT, mergeResponse, withChanges, type GoalChanges } from './goalChanges'

/** The unsaved changes to a goal. */
interface GoalDraft {
  id: string
  changes: GoalChanges
}

export const goalDrafts = new PageDrafts<GoalDraft>('goal-draft')

let storing: Promise<void> = Promise.resolve()

/**
 * Saves the changes that a goal's page had not saved when it was closed. They are written to the device's database, and
 * a sync sends them to the server.
 */
export function storeAbandonedGoals(): Promise<void> {
  storing = storing.then(storeAll)
  return storing
}

async function storeAll(): Promise<void> {
  const left = await goalDrafts.readAbandoned()
  for (const { draft, drop } of left)
    try {
      await store(draft)
      drop()
    } catch (failure) {
      if (isNotFound(failure)) drop()
      appLogger.warn('[Goals] Failed to store what was left unsaved', { error: failureText(failure) })
    }
  if (left.length) void SyncEngine.sync()
}

async function store({ id, changes }: GoalDraft): Promise<void> {
  const goal = (await GoalsApi.getCopy(id)) ?? (await GoalsApi.getById(id))
  const { title, ...others } = withoutArrived(changes, goal)
  // An empty title isn't saved, because the user couldn't find the goal again.
  const left = title?.trim() ? { ...others, title } : others
  if (!Object.keys(left).length) return
  const written = await GoalsApi.update(id, contentOf(withChanges(goal, left), left), { isLocal: true })
  // Offline, screens show the server's last response from the cache. Without this update, the user's changes would be
  // missing there.
  await updateInCache('goals', id, (known) => mergeResponse(known as unknown as Goal, written))
}

/**
 * Removes the changes that the server already has: the last save of the closed page may have succeeded. New key results
 * are compared by their text, because the draft doesn't contain their ids from the server.
 */
function withoutArrived({ keyResults, ...texts }: GoalChanges, goal: Goal): GoalChanges {
  if (!keyResults) return texts
  const serverIds = findServerIds(keyResults.before, goal.keyResults)
  const [before, after] = [keyResults.before, keyResults.after].map((all) => withServerIds(all, serverIds)) as [
    KeyResult[],
    KeyResult[],
  ]
  const added = goal.keyResults.filter(({ id }) => !before.some((each) => each.id === id))
  const isLeft = (own: KeyResult) =>
    !isNewKeyResult(own) || (own.text !== NEW_TEXT && !added.some(({ text }) => text === own.text))
  return { ...texts, keyResults: { before, after: after.filter(isLeft) } }
}
