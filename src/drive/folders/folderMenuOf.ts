import { FolderInput, FolderOpen, PenLine, Trash2 } from 'lucide-react'
import type { DriveFolder } from '@/services/driveApi'
import type { SelectionAction } from '../files/DriveSelectionBar'
import type { DriveFolderActions } from './useDriveFolderEdits'

/** What the bar offers for a chosen folder. */
export function folderMenuOf(
  folder: DriveFolder,
  { onOpen, onRename, onMove, onDelete }: DriveFolderActions,
  onChoose: () => void,
): SelectionAction[] {
  const then = (act: (folder: DriveFolder) => void) => () => {
    onChoose()
    act(folder)
  }
  return [
    { key: 'open', icon: FolderOpen, label: '打开', onClick: then(onOpen) },
    { key: 'rename', icon: PenLine, label: '重命名', onClick: then(onRename) },
    { key: 'move', icon: FolderInput, label: '移动', onClick: then(onMove) },
    { key: 'delete', icon: Trash2, label: '删除', tone: 'destructive', onClick: then(onDelete) },
  ]
}
