/** Projects: what belongs together, worked on in one folder. */
import { insertOnce } from '../../resources/collection.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'

interface ProjectFields {
  clientId?: string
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
export type Project = ProjectFields & Stored

export const projectsOf = (world: World) => world.records.table<ProjectFields>('projects')

type NewProject = Pick<Project, 'name' | 'description' | 'clientId'>

export const addProject = (world: World, userId: string, fields: NewProject): Project =>
  insertOnce<ProjectFields>(projectsOf(world), userId, {
    ...fields,
    status: 'active',
    pinned: false,
    archivedAt: null,
    lastTaskAt: null,
    isDefault: projectsOf(world).all(userId).length === 0,
    repoUrl: null,
    repoBranch: null,
  }).record
