import { FolderInput, FolderOpen, PenLine, Send, Trash2 } from 'lucide-react'
import type { DriveFolder } from '@/services/driveApi'
import type { SelectionAction } from '../files/DriveSelectionBar'
import type { DriveFolderActions } from './useDriveFolderEdits'

/** The actions of the selection bar for a selected folder. Each of them ends the selection first. */
export function folderMenuOf(
  folder: DriveFolder,
  { onOpen, onPublish, onRename, onMove, onDelete }: DriveFolderActions,
  endSelection: () => void,
): SelectionAction[] {
  const entry = (
    look: Omit<SelectionAction, 'onClick'>,
    act?: (folder: DriveFolder) => void,
  ): SelectionAction | undefined =>
    act && {
      ...look,
      onClick: () => {
        endSelection()
        act(folder)
      },
    }
  return [
    entry({ key: 'open', icon: FolderOpen, label: '打开' }, onOpen),
    entry({ key: 'publish', icon: Send, label: '发布' }, onPublish),
    entry({ key: 'rename', icon: PenLine, label: '重命名' }, onRename),
    entry({ key: 'move', icon: FolderInput, label: '移动' }, onMove),
    entry({ key: 'delete', icon: Trash2, label: '删除', tone: 'destructive' }, onDelete),
  ].filter((action) => action !== undefined)
}
