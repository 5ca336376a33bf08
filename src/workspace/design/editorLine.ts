import type { WorkspaceGeneration, WorkspaceState } from '@/services/workspaceRecords'
import { isActiveGeneration } from '../data/useCustomWorkspace'

interface Place {
  /** The id of the version that the user wants to change. Undefined for a workspace that is built from scratch. */
  base?: string
  mode?: string
}

/** The requests to show in the editor: the one that created `base`, all that build on it, and any active request. */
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

/** The version that the next request changes: the latest result that is ready or live, otherwise `base`. */
export function nextBase({ active }: WorkspaceState, line: readonly WorkspaceGeneration[], base?: string) {
  const built = line.filter(
    ({ status, versionId }) => versionId && (status === 'ready' || (status === 'applied' && versionId === active?.id)),
  )
  return built.at(-1)?.versionId ?? base
}
