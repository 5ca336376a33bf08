/** Projects: what belongs together, worked on in one folder. */
import { Hono } from 'hono'
import { asText, badRequest, readBody } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { cloudPcOf } from './cloudPc.ts'

interface ProjectFields {
  name: string
  description: string | null
  status: string
  pinned: boolean
  archivedAt: string | null
  lastTaskAt: string | null
  isDefault: boolean
  repoUrl: string | null
  repoBranch: string | null
}
type Project = ProjectFields & Stored

const LONGEST_NAME = 30

export const projectsOf = (world: World) => world.records.table<ProjectFields>('projects')

const describe = (project: Project) => ({
  ...project,
  taskCount: 0,
  activeTaskCount: 0,
  workspaceFileCount: 0,
  disk: null,
})

export function projectRoutes(world: World) {
  const projects = projectsOf(world)
  const latestOf = ({ lastTaskAt, createdAt }: Project) => lastTaskAt ?? createdAt
  return new Hono<SignedIn>()
    .get('/environment', (c) => c.json({ environment: { online: cloudPcOf(world, c.var.userId).isOn } }))
    .get('/', (c) => {
      const wantsArchived = c.req.query('archived') === '1'
      const listed = projects
        .all(c.var.userId)
        .filter(({ archivedAt }) => !!archivedAt === wantsArchived)
        .sort((a, b) => Number(b.pinned) - Number(a.pinned) || latestOf(b).localeCompare(latestOf(a)))
      return c.json({ projects: listed.map(describe) })
    })
    .post('/', async (c) => {
      const { name, description } = await readBody(c)
      const trimmed = asText(name).trim()
      if (!trimmed || Array.from(trimmed).length > LONGEST_NAME)
        throw badRequest(`项目名称需要 1 到 ${LONGEST_NAME} 个字`)
      const project = projects.insert(c.var.userId, {
        name: trimmed,
        description: asText(description) || null,
        status: 'active',
        pinned: false,
        archivedAt: null,
        lastTaskAt: null,
        isDefault: projects.all(c.var.userId).length === 0,
        repoUrl: null,
        repoBranch: null,
      })
      return c.json(describe(project), 201)
    })
}
