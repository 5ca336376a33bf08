import type { WorkspaceGeneration, WorkspaceState } from '@/services/workspaceRecords'
import { isActiveGeneration } from '../data/useCustomWorkspace'

interface Place {
  /** None for a workspace that is built from nothing. */
  base?: string
  mode?: string
}

/** The requests that led to a version and on from it, the oldest first. */
export function generationsOfLine(generations: readonly WorkspaceGeneration[], { base, mode }: Place) {
  const versions = new Set([base])
  const line = [...generations].reverse().filter((generation) => {
    const { baseVersionId, versionId } = generation
    const isPart = versions.has(baseVersionId) || (versionId !== undefined && versionId === base)
    if (generation.mode !== mode || !isPart) return false
    if (versionId) versions.add(versionId)
    return true
  })
  const active = generations.find(isActiveGeneration)
  return active && !line.includes(active) ? [...line, active] : line
}

/** What the next request builds on: the latest result that still waits or is live. */
export function nextBase({ active }: WorkspaceState, line: readonly WorkspaceGeneration[], base?: string) {
  const built = line.filter(
    ({ status, versionId }) => versionId && (status === 'ready' || (status === 'applied' && versionId === active?.id)),
  )
  return built.at(-1)?.versionId ?? base
}
