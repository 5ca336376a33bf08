/** A user's versions, and which of them is live. */
import { notFound } from '../answers.ts'
import { own } from '../resources/collection.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { Spec } from './types.ts'

export interface Version {
  spec: Spec
  source: 'template' | 'ai' | '组件拼装'
  summary: string
}

export const versionsOf = (world: World) => world.records.table<Version>('workspaceVersions')

export const liveOf = (world: World) =>
  ownRecord<{ versionId: string | null }>(world, 'customWorkspace', { versionId: null })

export function liveVersion(world: World, userId: string): (Version & Stored) | null {
  const { versionId } = liveOf(world).read(userId)
  return versionId ? (versionsOf(world).find(userId, versionId) ?? null) : null
}

export function liveDataset(world: World, userId: string, id: string) {
  const dataset = liveVersion(world, userId)?.spec.datasets.find((each) => each.id === id)
  if (!dataset) throw notFound('这个数据集')
  return dataset
}

export const describeVersion = ({ id, createdAt, ...version }: Version & Stored) => ({ ...own(version), id, createdAt })
