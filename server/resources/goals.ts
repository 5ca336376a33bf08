import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { teamOf } from '../goals/experts.ts'
import { growthOf } from '../growth/growthOf.ts'
import { notFound } from '../http/errors.ts'
import { readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { insertOnce, withoutServerFields } from './collection.ts'
import { findNotDeleted, isNotDeleted, trashRoutes, type Deletable, type Trash } from './trash.ts'

export interface KeyResult {
  id: string
  text: string
  completed: boolean
  order: number
}
interface GoalFields extends Deletable {
  clientId?: string
  title: string
  description: string
  createdDate?: string
  targetDate?: string | null
  daysLeft?: number
  totalDays?: number
  category?: string
  color?: string
  isActive: boolean
  completedDate?: string | null
  lastUpdate: string
  reminderEnabled?: boolean
  /** HH:mm */
  reminderTime?: string
  why?: string
  what?: string
  how?: string
  order?: number
  keyResults: KeyResult[]
  /** Experts whom the user has added to the goal's team. */
  residentIds?: string[]
}
export type Goal = GoalFields & Stored

export const goalsOf = (world: World) => world.records.table<GoalFields>('goals')

/**
 * The goals in the order that the user has chosen. Goals that the user has never sorted come first, the newest on top.
 */
export function listGoals(world: World, userId: string): Goal[] {
  const goals = goalsOf(world).all(userId).filter(isNotDeleted).reverse()
  return goals.sort((a, b) => (a.order ?? -1) - (b.order ?? -1))
}

/** The goal to which a record belongs, unless it was deleted. The record keeps its id, because it may be restored. */
export function goalOf(world: World, { userId, goalId }: { userId: string; goalId: string | null }) {
  const goal = goalsOf(world).find(userId, goalId ?? '')
  return goal && isNotDeleted(goal) ? goal : undefined
}

/** Adds the progress, and leaves out internal fields. */
export function describeGoal(goal: Goal) {
  const { residentIds: _, ...fields } = goal
  const done = goal.keyResults.filter(({ completed }) => completed).length
  const progress = goal.keyResults.length ? Math.round((done / goal.keyResults.length) * 100) : 0
  return { ...fields, progress }
}

export const goalTrash = (world: World): Trash<GoalFields> => ({
  table: goalsOf(world),
  describe: describeGoal,
})

/**
 * Reads the key results that a client has sent. `seenTicks` contains the ids of the key results that were completed
 * when the client loaded the goal. If the user hasn't changed `completed` since then, the server keeps its own value,
 * because another device may have changed it.
 */
function readKeyResults(
  sent: (Partial<KeyResult> | null)[] | null,
  known: KeyResult[] = [],
  seenTicks?: string[],
): KeyResult[] {
  const living = (sent ?? []).filter((each) => each !== null)
  return living.map((each, index) => {
    const now = known.find(({ id }) => id === each.id)
    const isLeft = now && seenTicks && seenTicks.includes(now.id) === each.completed
    return {
      id: now?.id ?? randomUUID(),
      text: each.text ?? '',
      completed: (isLeft ? now.completed : each.completed) ?? false,
      order: each.order ?? index,
    }
  })
}

/** Creates a goal and adds growth points for it. If the same goal is sent again, no points are added. */
export function createGoal(world: World, userId: string, { keyResults = [], ...body }: Partial<GoalFields>) {
  const now = new Date().toISOString()
  const { record, isNew } = insertOnce(goalsOf(world), userId, {
    title: '',
    description: '',
    createdDate: now,
    ...body,
    isActive: true,
    lastUpdate: now,
    keyResults: readKeyResults(keyResults),
  })
  return { record, growthReward: isNew ? growthOf(world, userId).grow(10, '立下目标') : undefined }
}

export function goalRoutes(world: World) {
  const table = goalsOf(world)
  const routes = new Hono<SignedIn>()
  const find = (userId: string, id: string) => findNotDeleted(table, userId, id, '目标')
  const hasExperts = world.testSwitch || world.model
  const describe = (goal: Goal) => ({ ...describeGoal(goal), ...(hasExperts && { expertTeam: teamOf(goal) }) })
  const change = (goal: Goal, changes: Partial<GoalFields>) =>
    describe(table.update(goal, { ...changes, lastUpdate: new Date().toISOString() }))

  routes.get('/', (c) => c.json(listGoals(world, c.var.userId).map(describe)))
  routes.post('/', async (c) => {
    const { record, growthReward } = createGoal(world, c.var.userId, await readBody<GoalFields>(c))
    if (!growthReward) return c.json(describe(record))
    return c.json({ ...describe(record), growthReward }, 201)
  })
  routes.patch('/reorder', async (c) => {
    const { items = [] } = await readBody<{ items: { id: string; order: number }[] }>(c)
    // Goals that another device has deleted meanwhile are skipped.
    table.updateMany(c.var.userId, new Map(items.map(({ id, order }) => [id, { order }])))
    return c.json({ message: 'ok' })
  })
  routes.route('/', trashRoutes(goalTrash(world)))
  routes.get('/:id', (c) => c.json(describe(find(c.var.userId, c.req.param('id')))))
  routes.put('/:id', async (c) => {
    const goal = find(c.var.userId, c.req.param('id'))
    const { keyResults, residentIds: _, ...body } = withoutServerFields(await readBody<GoalFields>(c))
    if (!keyResults) return c.json(change(goal, body))
    // The client doesn't know the key results that were added since it loaded the list, so these stay.
    const [seen, seenTicks] = [c.req.query('seenKeyResults')?.split(','), c.req.query('seenTicks')?.split(',')]
    const sent = readKeyResults(keyResults, goal.keyResults, seenTicks)
    const isNew = ({ id }: KeyResult) => seen && !seen.includes(id) && !sent.some((each) => each.id === id)
    return c.json(change(goal, { ...body, keyResults: [...sent, ...goal.keyResults.filter(isNew)] }))
  })
  routes.patch('/:id/key-results/:keyResultId', async (c) => {
    const goal = find(c.var.userId, c.req.param('id'))
    const { text, completed } = await readBody<KeyResult>(c)
    const known = goal.keyResults.find(({ id }) => id === c.req.param('keyResultId'))
    if (!known) throw notFound('关键结果')
    const keyResult = { ...known, text: text ?? known.text, completed: completed ?? known.completed }
    change(goal, { keyResults: goal.keyResults.map((each) => (each === known ? keyResult : each)) })
    return c.json(keyResult)
  })
  routes.post('/:id/complete', async (c) => {
    const { completedDate = new Date().toISOString() } = await readBody<GoalFields>(c)
    return c.json(change(find(c.var.userId, c.req.param('id')), { isActive: false, completedDate }))
  })
  routes.post('/:id/pause', (c) => c.json(change(find(c.var.userId, c.req.param('id')), { isActive: false })))
  for (const step of ['uncomplete', 'resume'])
    routes.post(`/:id/${step}`, (c) =>
      c.json(change(find(c.var.userId, c.req.param('id')), { isActive: true, completedDate: null })),
    )
  return routes
}
