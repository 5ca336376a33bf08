/** The versions of a user's workspace, and which of them is live. */
import { notFound } from '../http/errors.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { Spec } from './types.ts'

export interface Version {
  spec: Spec
  source: 'template' | 'ai' | '组件拼装'
  summary: string
  /** The version is live, or was live once. */
  wasApplied?: boolean
}

export const versionsOf = (world: World) => world.records.table<Version>('workspaceVersions')

export const liveOf = (world: World) =>
  oneRecordPerUser<{ versionId: string | null }>(world, 'customWorkspace', { versionId: null })

export function liveVersion(world: World, userId: string): (Version & Stored) | null {
  const { versionId } = liveOf(world).read(userId)
  return versionId ? (versionsOf(world).find(userId, versionId) ?? null) : null
}

/** "superseded" means that the user has applied a later version. "ready" means that the user can apply this one. */
export function versionStatus(world: World, { id, userId, wasApplied }: Version & Stored) {
  const versions = versionsOf(world).all(userId)
  const later = versions.slice(versions.findIndex((version) => version.id === id) + 1)
  if (later.some((version) => version.wasApplied)) return 'superseded'
  return wasApplied ? 'applied' : 'ready'
}

export function liveDataset(world: World, userId: string, id: string) {
  const dataset = liveVersion(world, userId)?.spec.datasets.find((each) => each.id === id)
  if (!dataset) throw notFound('这个数据集')
  return dataset
}

export const describeVersion = ({ id, createdAt, spec, source, summary }: Version & Stored) => ({
  id,
  createdAt,
  spec,
  source,
  summary,
})
