import { formatFileSize } from '@/core/text/formatFileSize'
import type { WorkspaceEntry, WorkspaceListing } from '@/services/ProjectConversationApi'

/** Turns "./src//main.py" and "src\main.py" into "src/main.py". */
const normalizeWorkspacePath = (path = ''): string =>
  path
    .replaceAll('\\', '/')
    .trim()
    .split('/')
    .filter((part) => part && part !== '.')
    .join('/')

export const workspaceBaseName = (path: string): string => path.slice(path.lastIndexOf('/') + 1)
const parentOf = (path: string): string => path.slice(0, Math.max(path.lastIndexOf('/'), 0))

export function formatWorkspaceSummary({ fileCount, dirCount, totalBytes }: WorkspaceListing): string {
  const parts = [
    fileCount > 0 && `${fileCount} 个文件`,
    dirCount > 0 && `${dirCount} 个目录`,
    totalBytes > 0 && formatFileSize(totalBytes),
  ]
  return parts.filter(Boolean).join(' · ')
}

const ORDER = new Intl.Collator('zh-Hans-CN', { numeric: true, sensitivity: 'base' })

/** Sorts folders first, and img9.png before img10.png. Normalises paths and removes duplicates. */
export function sortEntries(entries: readonly WorkspaceEntry[]): WorkspaceEntry[] {
  const byPath = new Map<string, WorkspaceEntry & { name: string }>()
  for (const entry of entries) {
    const path = normalizeWorkspacePath(entry.path)
    if (path && !byPath.has(path)) byPath.set(path, { ...entry, path, name: workspaceBaseName(path) })
  }
  return [...byPath.values()].sort(
    (a, b) => Number(a.type !== 'dir') - Number(b.type !== 'dir') || ORDER.compare(a.name, b.name),
  )
}

/**
 * Splits a complete listing into the contents of each folder, by path. Adds folders that aren't listed
 * themselves, but occur in the path of a file.
 */
export function levelsOf(manifest: readonly WorkspaceEntry[]): Map<string, WorkspaceEntry[]> {
  const levels = new Map<string, WorkspaceEntry[]>([['', []]])
  const levelOf = (path: string): WorkspaceEntry[] => {
    const known = levels.get(path)
    if (known) return known
    const level: WorkspaceEntry[] = []
    levels.set(path, level)
    levelOf(parentOf(path)).push({ path, type: 'dir' })
    return level
  }
  for (const entry of manifest) {
    const path = normalizeWorkspacePath(entry.path)
    if (!path) continue
    if (entry.type === 'dir') levelOf(path)
    else levelOf(parentOf(path)).push({ ...entry, path })
  }
  return levels
}
