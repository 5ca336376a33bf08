import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { changeInCopies } from '@/localdata/queryCache/takeOutOfCopies'
import { GoalsApi, type Goal, type KeyResult } from '@/services/GoalsApi'
import { findNames, withNames } from '@/services/mergeKeyResults'
import { SyncEngine } from '@/sync/SyncEngine'
import { PageDrafts } from '../../../PageDrafts'
import { contentOf, isNewKeyResult, NEW_TEXT, takeAnswer, withChanges, type GoalChanges } from './goalChanges'

/** What was written into a goal and has not been saved yet. */
interface GoalDraft {
  id: string
  changes: GoalChanges
}

export const goalDrafts = new PageDrafts<GoalDraft>('goal-draft')

let storing: Promise<void> = Promise.resolve()

/** Writes into the goals what their pages had not saved when they were left, and sends it. */
export function storeLeftGoals(): Promise<void> {
  storing = storing.then(storeAll)
  return storing
}

async function storeAll(): Promise<void> {
  const left = await goalDrafts.readLeft()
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
  // A goal without a name could not be found again.
  const left = title?.trim() ? { ...others, title } : others
  if (!Object.keys(left).length) return
  const written = await GoalsApi.update(id, contentOf(withChanges(goal, left), left), { isLocal: true })
  // Without a link the screens go by the server's last answer, which is older.
  await changeInCopies('goals', id, (known) => takeAnswer(known as unknown as Goal, written))
}

/** The save that was under way may have taken effect. What it has made of a new key result is known by its words. */
function withoutArrived({ keyResults, ...texts }: GoalChanges, goal: Goal): GoalChanges {
  if (!keyResults) return texts
  const names = findNames(keyResults.before, goal.keyResults)
  const [before, after] = [keyResults.before, keyResults.after].map((all) => withNames(all, names)) as [
    KeyResult[],
    KeyResult[],
  ]
  const added = goal.keyResults.filter(({ id }) => !before.some((each) => each.id === id))
  const isLeft = (own: KeyResult) =>
    !isNewKeyResult(own) || (own.text !== NEW_TEXT && !added.some(({ text }) => text === own.text))
  return { ...texts, keyResults: { before, after: after.filter(isLeft) } }
}
