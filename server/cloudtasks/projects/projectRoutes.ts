/** The routes of projects and their folders. */
import { Hono } from 'hono'
import { asText, badRequest, readBody, Refusal } from '../../answers.ts'
import { readAttachments } from '../../media.ts'
import { findOwn } from '../../resources/collection.ts'
import type { SignedIn } from '../../session.ts'
import type { World } from '../../World.ts'
import { cloudPcOf } from '../cloudPc.ts'
import { environmentOf } from '../cloudPcRoutes.ts'
import { isActive } from '../jobs.ts'
import {
  conversationsIn,
  describeConversation,
  openConversation,
  readRequest,
  removeConversation,
  turnsOf,
} from './conversations.ts'
import { folderOf, listLevel, removeFolder } from './folder.ts'
import { addProject, projectsOf, type Project } from './projectRecords.ts'

const LONGEST_NAME = 30
const LONGEST_DESCRIPTION = 200

function readName(sent: unknown): string {
  const name = asText(sent).trim()
  if (!name || Array.from(name).length > LONGEST_NAME) throw badRequest(`项目名称需要 1 到 ${LONGEST_NAME} 个字`)
  return name
}
const readDescription = (sent: unknown) => asText(sent).trim().slice(0, LONGEST_DESCRIPTION) || null

export function projectRoutes(world: World) {
  const projects = projectsOf(world)
  const find = (userId: string, id: string) => findOwn(projects, userId, id, '项目')
  const describe = (project: Project) => {
    const conversations = conversationsIn(world, project.userId, project.id)
    return {
      ...project,
      taskCount: conversations.length,
      activeTaskCount: conversations.filter((each) => turnsOf(world, each).some(isActive)).length,
      workspaceFileCount: folderOf(world, project.userId, project.id)?.files.length ?? 0,
      disk: null,
    }
  }
  const findIdle = (userId: string, id: string) => {
    const project = find(userId, id)
    if (describe(project).activeTaskCount) throw new Refusal(409, '项目会话执行中，结束后才能操作', 'PROJECT_ACTIVE')
    return project
  }
  const latestOf = ({ lastTaskAt, createdAt }: Project) => lastTaskAt ?? createdAt

  return new Hono<SignedIn>()
    .get('/environment', (c) => c.json({ environment: environmentOf(world, c.var.userId) }))
    .get('/', (c) => {
      const wantsArchived = c.req.query('archived') === '1'
      const listed = projects
        .all(c.var.userId)
        .filter(({ archivedAt }) => !!archivedAt === wantsArchived)
        .sort((a, b) => Number(b.pinned) - Number(a.pinned) || latestOf(b).localeCompare(latestOf(a)))
      return c.json({ projects: listed.map(describe) })
    })
    .post('/', async (c) => {
      const { name, description, clientId } = await readBody(c)
      const wished = { name: readName(name), description: readDescription(description) }
      const project = addProject(world, c.var.userId, { ...wished, clientId: asText(clientId) || undefined })
      return c.json(describe(project), 201)
    })
    .get('/:id', (c) => c.json(describe(find(c.var.userId, c.req.param('id')))))
    .patch('/:id', async (c) => {
      const project = find(c.var.userId, c.req.param('id'))
      const { name = project.name, description = project.description } = await readBody(c)
      return c.json(
        describe(projects.update(project, { name: readName(name), description: readDescription(description) })),
      )
    })
    .patch('/:id/pin', async (c) => {
      const { pinned } = await readBody(c)
      return c.json(describe(projects.update(find(c.var.userId, c.req.param('id')), { pinned: pinned === true })))
    })
    .patch('/:id/archive', async (c) => {
      const { archived } = await readBody(c)
      const isArchived = archived === true
      const project = (isArchived ? findIdle : find)(c.var.userId, c.req.param('id'))
      return c.json(describe(projects.update(project, { archivedAt: isArchived ? new Date().toISOString() : null })))
    })
    .delete('/:id', async (c) => {
      const project = findIdle(c.var.userId, c.req.param('id'))
      const { taskCount, workspaceFileCount } = describe(project)
      if ((taskCount || workspaceFileCount) && c.req.query('confirm') !== '1')
        throw new Refusal(409, '项目里还有会话或文件，确认后才能删除', 'PROJECT_HAS_CONTENT')
      for (const conversation of conversationsIn(world, project.userId, project.id))
        removeConversation(world, conversation)
      projects.remove(project)
      await removeFolder(world, project.userId, project.id)
      return c.json({ refundedCredits: 0, workspaceDeleted: workspaceFileCount > 0, workspaceDeletePending: false })
    })

    .get('/:id/conversations', (c) => {
      const { userId, id } = find(c.var.userId, c.req.param('id'))
      const conversations = conversationsIn(world, userId, id).map((each) => describeConversation(world, each))
      return c.json({ conversations: conversations.reverse() })
    })
    .post('/:id/conversations', async (c) => {
      const { userId, id } = find(c.var.userId, c.req.param('id'))
      const body = await readBody(c)
      const request = readRequest(body, readAttachments(world, userId, body))
      return c.json(openConversation(world, userId, id, asText(body.title), request), 201)
    })

    .get('/:id/workspace/live', (c) => {
      const { userId, id } = find(c.var.userId, c.req.param('id'))
      if (c.req.query('wake') === '1') cloudPcOf(world, userId).start()
      const { isComing, isOn } = cloudPcOf(world, userId)
      const folder = folderOf(world, userId, id)
      return c.json({
        ...listLevel(folder?.files ?? [], c.req.query('path') ?? ''),
        source: isOn ? 'live' : folder ? 'cache' : 'unavailable',
        // Only a turn changes the folder, and the machine is on for it: what was last written is the last snapshot.
        syncedAt: isOn ? new Date().toISOString() : (folder?.updatedAt ?? null),
        nodeOnline: isOn,
        waking: isComing,
      })
    })
    .get('/:id/workspace/live/file', async (c) => {
      const { userId, id } = find(c.var.userId, c.req.param('id'))
      const file = folderOf(world, userId, id)?.files.find(({ path }) => path === c.req.query('path'))
      if (!file) throw new Refusal(404, '项目里没有这个文件', 'PROJECT_WORKSPACE_FILE_NOT_FOUND')
      if (!cloudPcOf(world, userId).isOn)
        throw new Refusal(503, '云电脑未在线，开机后才能打开文件', 'PROJECT_WORKSPACE_LIVE_UNAVAILABLE')
      const bytes = await world.files.read(file.object)
      if (!bytes) throw new Refusal(404, '项目里没有这个文件', 'PROJECT_WORKSPACE_FILE_NOT_FOUND')
      // Opened as an address, a page of the folder must not run as one of the app's.
      return c.body(bytes, 200, {
        'Content-Type': 'application/octet-stream',
        'Content-Disposition': 'attachment',
        'X-Content-Type-Options': 'nosniff',
      })
    })
}
