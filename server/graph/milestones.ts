/** Memorable moments, extracted from the user's records or added by hand. */
import { Hono } from 'hono'
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { collection, findOwn, insertOnce, withoutServerFields } from '../resources/collection.ts'
import { diariesOf, listWritten } from '../resources/diaries.ts'
import { goalsOf, listGoals } from '../resources/goals.ts'
import { todosOf } from '../resources/todos.ts'
import { isNotDeleted, type Deletable } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import { cacheUntilChanged } from '../storage/cacheUntilChanged.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

interface Milestone {
  clientId?: string
  title: string
  description: string
  date: string
  category: string
  tags: string[]
  sourceType: string
  sourceId: string | null
}

export const milestonesOf = (world: World) => world.records.table<Milestone>('milestones')

/** Diaries with fewer characters don't become milestones. */
const LONG_DIARY = 60
const TITLE_LENGTH = 24

/** The milestones that the user's records give now, by the id of the record. */
const extractAll = cacheUntilChanged((world, userId) => {
  const { day } = userClock(world, userId)
  const extracted = new Map<string, Milestone>()
  const add = (sourceType: string, sourceId: string, fields: Omit<Milestone, 'sourceType' | 'sourceId'>) =>
    extracted.set(sourceId, { clientId: `${sourceType}:${sourceId}`, sourceType, sourceId, ...fields })
  const achieved = { category: 'achievement', tags: [] }

  for (const { id, title, description, completedDate } of listGoals(world, userId))
    if (completedDate) add('goal', id, { ...achieved, title, description, date: day(completedDate) })
  // Only todos that belong to a goal become milestones. The others are mostly everyday matters.
  for (const { id, title, goalId, completed, completedAt, updatedAt } of todosOf(world).all(userId))
    if (completed && goalId)
      add('todo', id, { ...achieved, title, description: '', date: day(completedAt ?? updatedAt) })
  for (const { id, content, date, tags } of listWritten(world, userId)) {
    const text = markdownToPlainText(content)
    if (text.length < LONG_DIARY) continue
    const [first = '', ...rest] = text.split(/(?<=[。！？\n])/)
    const title = first.replace(/[。\n]$/, '').slice(0, TITLE_LENGTH)
    const description = rest.join('').trim().slice(0, 120)
    add('diary', id, { title, description, date: date.slice(0, 10), category: 'milestone', tags: tags.slice(0, 3) })
  }
  return extracted
})

/** Adds a milestone for each suitable record. A deleted one does not come back. */
export function collectMilestones(world: World, userId: string): void {
  for (const milestone of extractAll(world, userId).values()) insertOnce(milestonesOf(world), userId, milestone)
}

/** Whether a record exists, so that its milestone can link to it. */
function exists(world: World, userId: string, id: string): boolean {
  const record: Deletable | undefined = diariesOf(world).find(userId, id) ?? goalsOf(world).find(userId, id)
  return record ? isNotDeleted(record) : !!todosOf(world).find(userId, id)
}

/**
 * A milestone that was extracted from a record follows all changes of that record, and is hidden while the record is
 * deleted or no longer completed. Once the user has changed the milestone, it stays as it is, but loses its link while
 * the record is deleted.
 */
export function listMilestones(world: World, userId: string): (Milestone & Stored)[] {
  const extracted = extractAll(world, userId)
  return milestonesOf(world)
    .all(userId)
    .flatMap((milestone) => {
      const { sourceId, createdAt, updatedAt } = milestone
      if (!sourceId) return [milestone]
      const isEdited = updatedAt !== createdAt
      if (isEdited) return [exists(world, userId, sourceId) ? milestone : { ...milestone, sourceId: null }]
      const current = extracted.get(sourceId)
      return current ? [{ ...milestone, ...current }] : []
    })
}

export function milestoneRoutes(world: World) {
  const table = milestonesOf(world)
  const routes = new Hono<SignedIn>()
  routes.on(['POST', 'PUT', 'PATCH'], ['/', '/:id'], async (c, next) => {
    const { date } = await readBody(c)
    if (date !== undefined && Number.isNaN(Date.parse(asText(date)))) throw badRequest('日期格式不正确')
    return next()
  })
  routes.get('/', (c) => {
    const all = listMilestones(world, c.var.userId).sort((a, b) => b.date.localeCompare(a.date))
    const offset = readNumber(c, 'offset', 0)
    return c.json({ items: all.slice(offset, offset + readNumber(c, 'limit', 50)), total: all.length })
  })
  routes.post('/generate', (c) => {
    collectMilestones(world, c.var.userId)
    return c.json({ message: 'ok' })
  })
  routes.post('/', async (c) => {
    const body = await readBody<Milestone>(c)
    if (!asText(body.title).trim()) throw badRequest('标题不能为空')
    const { day } = userClock(world, c.var.userId)
    const { record } = insertOnce(table, c.var.userId, {
      title: '',
      description: '',
      date: day(),
      category: 'milestone',
      tags: [],
      ...body,
      sourceType: 'manual',
      sourceId: null,
    })
    return c.json(record, 201)
  })
  routes.on(['PUT', 'PATCH'], '/:id', async (c) => {
    const { userId } = c.var
    const milestone = findOwn(table, userId, c.req.param('id'), '星轨节点')
    // Also stores the fields that the user sees but has not changed. The stored ones may be older than the record.
    const shown = listMilestones(world, userId).find(({ id }) => id === milestone.id)
    const { sourceId } = milestone
    return c.json(table.update(milestone, { ...shown, sourceId, ...withoutServerFields(await readBody<Milestone>(c)) }))
  })
  return routes.route('/', collection(table))
}
