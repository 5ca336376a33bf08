/** The routes of cloud tasks. */
import { Hono, type Context } from 'hono'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { readAttachments } from '../media.ts'
import { deleteFilePermanently } from '../media/uploadedFiles.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { markChatCardDeleted, withdrawQuestions } from './chatCard.ts'
import { loginPicturesOf } from './handleUserSteps.ts'
import { createTask, describeTask, findThread, isActive, jobsOf, removeRounds, threadsOf } from './jobs.ts'
import { permissionsOf, readPermissions } from './permissions.ts'
import { conversationsOf } from './projects/conversations.ts'
import { projectsOf } from './projects/projectRecords.ts'
import { threadRoutes } from './threadRoutes.ts'

export function remoteJobRoutes(world: World) {
  const jobs = jobsOf(world)
  const routes = new Hono<SignedIn>()
  const find = (c: Context<SignedIn>) => findThread(world, c.var.userId, c.req.param('id')!)
  const findIdle = (c: Context<SignedIn>) => {
    const thread = find(c)
    if (isActive(thread.latest)) throw new ApiError(409, '任务还在执行中，结束后才能操作', 'TASK_ACTIVE')
    return thread
  }

  routes.get('/', (c) => {
    const { userId } = c.var
    const { status, archived, q = '', sort, cursor, projectId, withCounts } = c.req.query()
    const word = q.toLowerCase()
    const threads = threadsOf(world, userId).filter(({ root }) => !projectId || root.projectId === projectId)
    const found = threads
      .filter(({ root }) => !!root.archivedAt === (archived === '1'))
      .filter(({ root }) => `${root.title}\n${root.prompt ?? ''}`.toLowerCase().includes(word))
      .map((thread) => {
        const { activity: _, ...task } = describeTask(thread)
        const project = task.projectId && projectsOf(world).find(userId, task.projectId)
        return { ...task, projectName: project ? project.name : null }
      })
    // The cursor is the sort key of the last task, not a page number: tasks that are added or deleted meanwhile don't
    // shift the next page.
    const placeOf = ({ id, pinned, createdAt, updatedAt }: (typeof found)[number]) =>
      sort === 'updated' ? `${updatedAt} ${id}` : `${Number(pinned)} ${createdAt} ${id}`
    const asked = found
      .filter((task) => !status || status.split(',').includes(task.status))
      .sort((a, b) => (placeOf(a) < placeOf(b) ? 1 : -1))
      .filter((task) => !cursor || placeOf(task) < cursor)
    const page = asked.slice(0, readNumber(c, 'limit', 50) || 50)
    const last = page.at(-1)
    const countOf = (wanted: string) => jobs.all(userId).filter((job) => job.status === wanted).length
    const byStatus: Record<string, number> = {}
    for (const task of found) byStatus[task.status] = (byStatus[task.status] ?? 0) + 1
    return c.json({
      jobs: page,
      nextCursor: last && page.length < asked.length ? placeOf(last) : null,
      concurrency: { running: countOf('running'), queued: countOf('queued') },
      counts: withCounts ? { total: found.length, byStatus } : null,
      archivedCount: threads.filter(({ root }) => root.archivedAt).length,
    })
  })

  routes.post('/', async (c) => {
    const { userId } = c.var
    const body = await readBody(c)
    const prompt = asText(body.prompt).trim()
    if (!prompt) throw badRequest('请先写下需求')
    const clientId = asText(body.idempotencyKey) || undefined
    const known = clientId && jobs.all(userId).find((job) => job.clientId === clientId)
    if (known) return c.json({ job: { id: known.id }, reused: true })
    const { id } = createTask(world, userId, {
      title: asText(body.title).trim() || '云任务',
      prompt,
      clientId,
      fileIds: readAttachments(world, userId, body),
      projectId: body.projectId ? findOwn(projectsOf(world), userId, asText(body.projectId), '项目').id : null,
      permissions: body.permissions ? readPermissions(body.permissions, permissionsOf(world, userId)) : null,
      draftSessionId: asText(body.draftSessionId),
      skipUserMessage: body.skipUserMessage === true,
    })
    return c.json({ job: { id }, reused: false }, 201)
  })

  routes.get('/permissions/defaults', (c) => c.json({ defaults: permissionsOf(world, c.var.userId) }))

  routes.route('/', threadRoutes(world))
  routes.get('/:id', (c) => c.json(describeTask(find(c))))
  routes.post('/:id/seen', (c) => {
    const { root, latest } = find(c)
    const now = new Date().toISOString()
    const { completedAt } = latest
    const lastSeenAt = completedAt && completedAt > now ? completedAt : now
    jobs.update(root, { lastSeenAt })
    return c.json({ lastSeenAt })
  })
  routes.patch('/:id/pin', async (c) => {
    const { pinned } = await readBody(c)
    jobs.update(find(c).root, { pinned: pinned === true })
    return c.json({ message: 'ok' })
  })
  routes.patch('/:id/archive', async (c) => {
    const { archived } = await readBody(c)
    const { root } = findIdle(c)
    jobs.update(root, { archivedAt: archived === true ? new Date().toISOString() : null })
    return c.json({ message: 'ok' })
  })
  routes.delete('/:id', async (c) => {
    const { root, jobs: rounds, latest } = findIdle(c)
    const pictures = loginPicturesOf(world, root)
    withdrawQuestions(world, latest, 'canceled')
    markChatCardDeleted(world, root)
    removeRounds(world, rounds)
    const conversation = conversationsOf(world).find(c.var.userId, root.conversationId ?? '')
    if (conversation) conversationsOf(world).remove(conversation)
    for (const id of pictures) await deleteFilePermanently(world, c.var.userId, id)
    return c.json({ message: 'ok' })
  })
  return routes
}
