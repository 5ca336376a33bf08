/** The routes of projects and their folders. */
import { Hono, type Context } from 'hono'
import { ApiError, badRequest } from '../../http/errors.ts'
import { asText, readBody } from '../../http/readRequest.ts'
import { sendWhole } from '../../media/mediaFiles.ts'
import { findOwn } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import { cloudPcOf } from '../cloudPc.ts'
import { environmentOf } from '../cloudPcRoutes.ts'
import { isActive, jobsOf } from '../jobs.ts'
import { readRequest } from '../requests.ts'
import { conversationsIn, describeConversation, openConversation, removeConversation } from './conversations.ts'
import { folderOf, listLevel, removeFolder } from './folder.ts'
import { addProject, projectsOf, type Project } from './projectRecords.ts'

const MAX_NAME_LENGTH = 30
const MAX_DESCRIPTION_LENGTH = 200

function readName(sent: unknown): string {
  const name = asText(sent).trim()
  if (!name || Array.from(name).length > MAX_NAME_LENGTH) throw badRequest(`项目名称需要 1 到 ${MAX_NAME_LENGTH} 个字`)
  return name
}
const readDescription = (sent: unknown) => asText(sent).trim().slice(0, MAX_DESCRIPTION_LENGTH) || null

export function projectRoutes(world: World) {
  const projects = projectsOf(world)
  const find = (c: Context<SignedIn>) => findOwn(projects, c.var.userId, c.req.param('id')!, '项目')
  const describe = (project: Project) => {
    const { userId, id } = project
    const turns = jobsOf(world)
      .all(userId)
      .filter(({ conversationId, projectId }) => conversationId && projectId === id)
    return {
      ...project,
      lastTaskAt: turns.at(-1)?.createdAt ?? null,
      taskCount: conversationsIn(world, userId, id).length,
      activeTaskCount: new Set(turns.filter(isActive).map(({ conversationId }) => conversationId)).size,
      workspaceFileCount: folderOf(world, userId, id)?.files.length ?? 0,
    }
  }
  const findIdle = (c: Context<SignedIn>) => {
    const project = find(c)
    if (describe(project).activeTaskCount) throw new ApiError(409, '项目会话执行中，结束后才能操作', 'PROJECT_ACTIVE')
    return project
  }

  return new Hono<SignedIn>()
    .get('/environment', (c) => c.json({ environment: environmentOf(world, c.var.userId) }))
    .get('/', (c) => {
      const wantsArchived = c.req.query('archived') === '1'
      const listed = projects.all(c.var.userId).filter(({ archivedAt }) => !!archivedAt === wantsArchived)
      // Pinned projects first, then the most recently used.
      const placeOf = ({ pinned, lastTaskAt, createdAt }: ReturnType<typeof describe>) =>
        `${Number(pinned)} ${lastTaskAt ?? createdAt}`
      return c.json({ projects: listed.map(describe).sort((a, b) => placeOf(b).localeCompare(placeOf(a))) })
    })
    .post('/', async (c) => {
      const { name, description, clientId } = await readBody(c)
      const wished = { name: readName(name), description: readDescription(description) }
      const project = addProject(world, c.var.userId, { ...wished, clientId: asText(clientId) || undefined })
      return c.json(describe(project), 201)
    })
    .get('/:id', (c) => c.json(describe(find(c))))
    .patch('/:id', async (c) => {
      const project = find(c)
      const { name = project.name, description = project.description } = await readBody(c)
      return c.json(
        describe(projects.update(project, { name: readName(name), description: readDescription(description) })),
      )
    })
    .patch('/:id/pin', async (c) => {
      const { pinned } = await readBody(c)
      return c.json(describe(projects.update(find(c), { pinned: pinned === true })))
    })
    .patch('/:id/archive', async (c) => {
      const { archived } = await readBody(c)
      const isArchived = archived === true
      const project = (isArchived ? findIdle : find)(c)
      return c.json(describe(projects.update(project, { archivedAt: isArchived ? new Date().toISOString() : null })))
    })
    .delete('/:id', async (c) => {
      const project = findIdle(c)
      const { taskCount, workspaceFileCount } = describe(project)
      if ((taskCount || workspaceFileCount) && c.req.query('confirm') !== '1')
        throw new ApiError(409, '项目里还有会话或文件，确认后才能删除', 'PROJECT_HAS_CONTENT')
      for (const conversation of conversationsIn(world, project.userId, project.id))
        removeConversation(world, conversation)
      projects.remove(project)
      await removeFolder(world, project.userId, project.id)
      return c.json({ refundedCredits: 0, workspaceDeleted: workspaceFileCount > 0, workspaceDeletePending: false })
    })

    .get('/:id/conversations', (c) => {
      const { userId, id } = find(c)
      const conversations = conversationsIn(world, userId, id).map((each) => describeConversation(world, each))
      return c.json({ conversations: conversations.reverse() })
    })
    .post('/:id/conversations', async (c) => {
      const body = await readBody(c)
      const { userId, id } = find(c)
      return c.json(openConversation(world, userId, id, asText(body.title), readRequest(world, userId, body)), 201)
    })

    .get('/:id/workspace/live', (c) => {
      const { userId, id } = find(c)
      if (c.req.query('wake') === '1') cloudPcOf(world, userId).start()
      const { status, isOn } = cloudPcOf(world, userId)
      const folder = folderOf(world, userId, id)
      return c.json({
        ...listLevel(folder?.files ?? [], c.req.query('path') ?? ''),
        source: isOn ? 'live' : folder ? 'cache' : 'unavailable',
        // While the cloud PC is off, the folder can't change. So the time of its last change is shown as the last sync.
        syncedAt: isOn ? new Date().toISOString() : (folder?.updatedAt ?? null),
        nodeOnline: isOn,
        waking: status === 'starting' || status === 'provisioning',
      })
    })
    .get('/:id/workspace/live/file', async (c) => {
      const { userId, id } = find(c)
      const file = folderOf(world, userId, id)?.files.find(({ path }) => path === c.req.query('path'))
      if (!file) throw new ApiError(404, '项目里没有这个文件', 'PROJECT_WORKSPACE_FILE_NOT_FOUND')
      if (!cloudPcOf(world, userId).isOn)
        throw new ApiError(503, '云电脑未在线，开机后才能打开文件', 'PROJECT_WORKSPACE_LIVE_UNAVAILABLE')
      // Sent as a download: an HTML page of the folder must not run with the rights of the app when somebody opens its
      // address.
      return sendWhole(world, c, file.object, {
        'Content-Type': 'application/octet-stream',
        'Content-Disposition': 'attachment',
        'X-Content-Type-Options': 'nosniff',
      })
    })
}
