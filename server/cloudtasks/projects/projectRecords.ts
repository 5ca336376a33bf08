/** Projects: what belongs together, worked on in one folder. */
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'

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
export type Project = ProjectFields & Stored

export const projectsOf = (world: World) => world.records.table<ProjectFields>('projects')
