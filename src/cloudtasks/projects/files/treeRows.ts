import type { WorkspaceEntry } from '@/services/ProjectConversationApi'
import type { FolderLevel } from './ProjectFolder'
import { workspaceBaseName } from './workspacePaths'

/** The path of the project's root folder. */
export const ROOT = ''

export interface TreeRow {
  /** The path of the file or folder. For a note such as "空目录": "/" and the path of its folder. */
  id: string
  name: string
  /** Depth in the tree, starting at 1. */
  level: number
  kind: 'dir' | 'file' | 'note'
  size?: number
  isOpen?: boolean
  /** For a note: the path of the folder that is loaded again when the note is pressed. */
  retries?: string
}

interface Tree {
  entries: readonly WorkspaceEntry[]
  levels: ReadonlyMap<string, FolderLevel>
  opened: ReadonlySet<string>
}

/** The visible rows, from top to bottom. */
export function treeRows({ entries, levels, opened }: Tree): TreeRow[] {
  const rows: TreeRow[] = []
  const note = (path: string, level: number, name: string, retries?: string) =>
    rows.push({ id: `/${path}`, name, level, kind: 'note', retries })
  const add = (items: readonly WorkspaceEntry[], level: number) => {
    for (const { path, type, size } of items) {
      const isOpen = type === 'dir' ? opened.has(path) : undefined
      rows.push({ id: path, name: workspaceBaseName(path), level, kind: type === 'dir' ? 'dir' : 'file', size, isOpen })
      if (isOpen) addFolder(path, level + 1)
    }
  }
  const addFolder = (path: string, level: number) => {
    const folder = levels.get(path)
    if (folder?.hasFailed) note(path, level, '加载失败，点击重试', path)
    else if (!folder || folder.isLoading) note(path, level, '加载中…')
    else {
      add(folder.entries, level)
      if (folder.isCut) note(path, level, '这一层条目太多，只显示了前一部分')
      else if (!folder.entries.length) note(path, level, '空目录')
    }
  }
  const isOpen = opened.has(ROOT)
  rows.push({ id: ROOT, name: '项目文件', level: 1, kind: 'dir', isOpen })
  if (isOpen) add(entries, 2)
  return rows
}

/** The row of the folder that contains the row at index `at`. */
export function parentRow(rows: readonly TreeRow[], at: number): TreeRow | undefined {
  const level = rows[at]?.level ?? 0
  return rows
    .slice(0, at)
    .filter((row) => row.level < level)
    .at(-1)
}
