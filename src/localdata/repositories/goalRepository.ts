import { generateLocalId } from '@/core/storage/localIds'
import { db, SyncStatus, type LocalGoal, type LocalKeyResult, type SyncQueueItem } from '../db'
import { fieldsBy, type FieldTable } from './fieldsBy'
import { newestFirst, type NewRow } from './LocalRepository'
import { pickFields, type ServerRow } from './mergeServerRow'
import { SyncedRepository } from './SyncedRepository'

export const GOAL_FIELDS = {
  title: 'written',
  description: 'written',
  targetDate: 'written',
  daysLeft: 'written',
  category: 'written',
  color: 'written',
  why: 'written',
  how: 'written',
  what: 'written',
  createdDate: 'once',
  totalDays: 'once',
  reminderEnabled: 'once',
  reminderTime: 'once',
  isActive: 'state',
  completedDate: 'state',
  lastUpdate: 'server',
  keyResults: 'own',
} as const satisfies FieldTable<LocalGoal>

interface GivenKeyResult {
  /** The id of a key result that the goal already has. */
  id?: string
  text: string
  completed?: boolean
}

/** A goal as the server sends it. */
export type ServerGoal = Omit<NewRow<LocalGoal>, 'userId' | 'keyResults'> & {
  id: string
  keyResults?: { id: string; text: string; completed: boolean; order?: number }[] | null
  createdAt: string
  updatedAt: string
}

/** A goal whose key results were changed on this device. */
export interface EditedGoal extends LocalGoal {
  /**
   * The key results before the unsent changes. If the server has a key result that is missing here, this list shows
   * whether it was removed here or added on another device.
   */
  keyResultsBefore?: LocalKeyResult[]
}

type NewGoal = Omit<NewRow<LocalGoal>, 'userId' | 'isActive' | 'keyResults'> & { keyResults?: GivenKeyResult[] }
type GoalChanges = Partial<Omit<NewRow<LocalGoal>, 'keyResults'>> & { keyResults?: GivenKeyResult[] }

function newKeyResult(goalId: string, { text, completed = false }: GivenKeyResult): LocalKeyResult {
  const now = new Date()
  const random = Array.from({ length: 7 }, () => Math.floor(Math.random() * 36).toString(36)).join('')
  const id = `kr_${now.getTime()}_${random}`
  return { id, goalId, text, completed, syncStatus: SyncStatus.PENDING, createdAt: now, updatedAt: now }
}

/**
 * Creates a key result. If the goal already has one with this id, that one is changed and keeps its id, because todos
 * refer to it.
 */
function toKeyResult(goal: LocalGoal, given: GivenKeyResult): LocalKeyResult {
  const known = given.id && goal.keyResults.find(({ id }) => id === given.id)
  const taken = newKeyResult(goal.id, given)
  if (!known) return taken
  const { text, completed, syncStatus, updatedAt } = taken
  return { ...known, text, completed, syncStatus, updatedAt }
}

/**
 * Key results are stored twice: as a list in their goal, and as rows of the `keyResults` table. The goal's list is the
 * one that counts, because only it has their order.
 */
class GoalRepository extends SyncedRepository<LocalGoal> {
  /** These tables refer to goals. They are updated when a goal gets its server id. */
  protected override readonly companions = [db.keyResults, db.todos, db.noteMessages, db.diaries]

  async create({ keyResults = [], ...fields }: NewGoal): Promise<LocalGoal> {
    const userId = this.requireUserId()
    const id = generateLocalId()
    const rows = keyResults.map((given) => newKeyResult(id, given))
    return this.change(async () => {
      await db.keyResults.bulkAdd(rows)
      return this.createLocal({ ...fields, userId, isActive: true, keyResults: rows }, id)
    })
  }

  /** If `keyResults` is given, it replaces the goal's whole list. */
  async update(id: string, { keyResults, ...changes }: GoalChanges): Promise<LocalGoal | undefined> {
    if (!keyResults) return this.updateLocal(id, changes)
    return this.change(async () => {
      const goal = await this.find(id)
      return (
        goal &&
        this.replaceKeyResults(
          goal,
          keyResults.map((given) => toKeyResult(goal, given)),
          changes,
        )
      )
    })
  }

  complete = (id: string, completedDate = new Date().toISOString()) =>
    this.update(id, { isActive: false, completedDate })
  reactivate = (id: string) => this.update(id, { isActive: true, completedDate: undefined })

  // Key results

  getKeyResults = async (goalId: string): Promise<LocalKeyResult[]> => (await this.find(goalId))?.keyResults ?? []

  addKeyResult(goalId: string, text: string, completed = false): Promise<LocalKeyResult | undefined> {
    return this.change(async () => {
      const goal = await this.find(goalId)
      if (!goal) return undefined
      const added = newKeyResult(goal.id, { text, completed })
      await this.replaceKeyResults(goal, [...goal.keyResults, added])
      return added
    })
  }

  updateKeyResult(
    goalId: string,
    keyResultId: string,
    changes: Partial<GivenKeyResult>,
  ): Promise<LocalKeyResult | undefined> {
    return this.change(async () => {
      const goal = await this.find(goalId)
      const old = goal?.keyResults.find((each) => each.id === keyResultId)
      if (!goal || !old) return undefined
      const changed = { ...old, ...changes, syncStatus: SyncStatus.PENDING, updatedAt: new Date() }
      const updated = await this.replaceKeyResults(
        goal,
        goal.keyResults.map((each) => (each === old ? changed : each)),
      )
      return updated && changed
    })
  }

  deleteKeyResult(goalId: string, keyResultId: string): Promise<void> {
    return this.change(async () => {
      const goal = await this.find(goalId)
      const kept = goal?.keyResults.filter((each) => each.id !== keyResultId)
      if (goal && kept!.length < goal.keyResults.length) await this.replaceKeyResults(goal, kept!)
    })
  }

  private async replaceKeyResults(
    goal: EditedGoal,
    keyResults: LocalKeyResult[],
    changes: Partial<NewRow<LocalGoal>> = {},
  ): Promise<LocalGoal | undefined> {
    const keyResultsBefore = (await this.hasWaitingKeyResults(goal.id)) ? goal.keyResultsBefore : goal.keyResults
    const edit: Partial<NewRow<EditedGoal>> = { ...changes, keyResults, keyResultsBefore }
    const updated = await this.updateLocal(goal.id, edit)
    if (updated) await this.storeKeyResults([updated])
    return updated
  }

  private async hasWaitingKeyResults(id: string): Promise<boolean> {
    const waiting = (await this.queue.waitingFields()).get(id)
    return waiting === 'all' || !!waiting?.has('keyResults')
  }

  /** Updates the `keyResults` table from the goals' own lists. */
  private async storeKeyResults(goals: LocalGoal[]): Promise<void> {
    await this.dropKeyResults(goals.map((goal) => goal.id))
    await db.keyResults.bulkPut(goals.flatMap((goal) => goal.keyResults))
  }

  private dropKeyResults = (goalIds: string[]): PromiseLike<number> =>
    db.keyResults.where('goalId').anyOf(goalIds).delete()

  // Lists

  getByUserId = async (userId: string): Promise<LocalGoal[]> =>
    (await this.listOfUser(userId)).sort(newestFirst('createdAt'))

  getActive = async (userId: string): Promise<LocalGoal[]> =>
    (await this.getByUserId(userId)).filter((goal) => goal.isActive)

  getCompleted = async (userId: string): Promise<LocalGoal[]> =>
    (await this.listOfUser(userId))
      .filter(isCompleted)
      .sort((one, other) => Date.parse(other.completedDate!) - Date.parse(one.completedDate!))

  getByCategory = async (userId: string, category: string): Promise<LocalGoal[]> =>
    (await this.getByUserId(userId)).filter((goal) => goal.category === category)

  async count(userId: string): Promise<{ total: number; active: number; completed: number }> {
    const goals = await this.listOfUser(userId)
    const active = goals.filter((goal) => goal.isActive).length
    return { total: goals.length, active, completed: goals.filter(isCompleted).length }
  }

  // The server's side

  override acceptPushed(item: SyncQueueItem<LocalGoal>, received: ServerRow<LocalGoal>): Promise<void> {
    return this.change(async () => {
      await super.acceptPushed(item, received)
      const goal = await this.locate(item.entityId)
      if (!goal || !(await this.hasWaitingKeyResults(goal.id))) return
      if (item.changed && !item.changed.includes('keyResults')) return
      // If the user edited the key results during the push, these edits started from the pushed list. So the pushed
      // list is stored as the state before the edits.
      const edited: EditedGoal = { ...goal, keyResultsBefore: item.payload.keyResults }
      await this.table.put(edited)
    })
  }

  protected override async drop(id: string): Promise<void> {
    await super.drop(id)
    await this.dropKeyResults([id])
  }

  override delete(id: string): Promise<void> {
    return this.change(async () => {
      await super.delete(id)
      const goal = await this.locate(id)
      if (goal) await this.dropKeyResults([goal.id])
    })
  }

  importKeyResultFromServer(
    goalId: string,
    keyResultId: string,
    { text, completed }: { text: string; completed: boolean },
  ) {
    return this.change(async () => {
      const goal = await this.locate(goalId)
      if (!goal) return
      const old = goal.keyResults.find((each) => each.id === keyResultId)
      const now = new Date()
      const imported: LocalKeyResult = {
        ...old,
        id: keyResultId,
        goalId: goal.id,
        text,
        completed,
        syncStatus: SyncStatus.SYNCED,
        createdAt: old?.createdAt ?? now,
        updatedAt: now,
      }
      const keyResults = old
        ? goal.keyResults.map((each) => (each === old ? imported : each))
        : [...goal.keyResults, imported]
      await this.table.put({ ...goal, keyResults })
      await db.keyResults.put(imported)
    })
  }

  protected override async importNewer(...given: Parameters<SyncedRepository<LocalGoal>['importNewer']>) {
    const goals = await super.importNewer(...given)
    await this.storeKeyResults(goals.news)
    return goals
  }

  protected override removeRows = async (ids: string[]): Promise<void> => {
    await this.table.bulkDelete(ids)
    await this.dropKeyResults(ids)
  }

  protected override async linkToServer(row: LocalGoal, serverId: string): Promise<LocalGoal> {
    const named = await super.linkToServer(row, serverId)
    const goal = { ...named, keyResults: named.keyResults.map((each) => ({ ...each, goalId: named.id })) }
    await this.table.put(goal)
    await this.dropKeyResults([row.id])
    await this.storeKeyResults([goal])
    await db.todos.where('goalId').equals(row.id).modify({ goalId: serverId })
    await db.noteMessages.where('goalId').equals(row.id).modify({ goalId: serverId })
    await db.diaries
      .filter((diary) => !!diary.relatedGoalIds?.includes(row.id))
      .modify((diary) => {
        diary.relatedGoalIds = diary.relatedGoalIds!.map((id) => (id === row.id ? serverId : id))
      })
    return goal
  }
}

const isCompleted = (goal: LocalGoal): boolean => !goal.isActive && !!goal.completedDate

export const goalRepository = new GoalRepository(db.goals, 'goal', 'goals')

export function toLocalGoal(goal: ServerGoal, userId: string): ServerRow<LocalGoal> {
  const now = new Date()
  const keyResults = (goal.keyResults ?? []).map((each): LocalKeyResult => ({
    id: each.id,
    goalId: goal.id,
    text: each.text,
    completed: each.completed,
    syncStatus: SyncStatus.SYNCED,
    serverId: each.id,
    createdAt: now,
    updatedAt: now,
  }))
  return {
    ...pickFields(goal, fieldsBy(GOAL_FIELDS, 'written', 'once', 'state', 'server')),
    id: goal.id,
    ...(goal.clientId && { clientId: goal.clientId }),
    userId,
    keyResults,
    createdAt: new Date(goal.createdAt),
    updatedAt: new Date(goal.updatedAt),
  }
}
