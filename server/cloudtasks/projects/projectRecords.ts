/** The records of projects. A project has conversations, which all work in one folder. */
import { insertOnce } from '../../resources/collection.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'

interface ProjectFields {
  clientId?: string
  name: string
  description: string | null
  pinned: boolean
  archivedAt: string | null
  isDefault: boolean
}
export type Project = ProjectFields & Stored

export const projectsOf = (world: World) => world.records.table<ProjectFields>('projects')

type NewProject = Pick<Project, 'name' | 'description' | 'clientId'>

export const addProject = (world: World, userId: string, fields: NewProject): Project =>
  insertOnce<ProjectFields>(projectsOf(world), userId, {
    ...fields,
    pinned: false,
    archivedAt: null,
    isDefault: projectsOf(world).all(userId).length === 0,
  }).record
