import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import type { DriveFolder } from '@/services/driveApi'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { NameSheet } from '@/ui/sheets/NameSheet'
import type { DriveSpace } from '../files/DriveSpace'
import { withFailureToast } from '../files/showFailureToast'
import { DriveMoveSheet } from './DriveMoveSheet'

interface Edit {
  action: 'create' | 'rename' | 'move' | 'delete'
  folder?: DriveFolder
}

export interface DriveFolderActions {
  onOpen: (folder: DriveFolder) => void
  /** Creates a social media post from the folder's content. */
  onPublish?: (folder: DriveFolder) => void
  onRename?: (folder: DriveFolder) => void
  onMove?: (folder: DriveFolder) => void
  onDelete?: (folder: DriveFolder) => void
}

interface DriveFolderEdits extends Omit<DriveFolderActions, 'onOpen' | 'onPublish'> {
  onCreate: () => void
  /** Must be rendered by the caller. */
  folderDialogs: ReactNode
}

/** Creates, renames, moves and deletes folders inside the open folder. */
export function useDriveFolderEdits(space: DriveSpace, folderId: string | null): DriveFolderEdits {
  const [edit, setEdit] = useState<Edit>()
  const { isBusy, run } = useBusy()
  const { action, folder } = edit ?? {}
  const begin = (next: Edit['action']) => (target: DriveFolder) => setEdit({ action: next, folder: target })
  const close = () => setEdit(undefined)

  const saveName = async (name: string) => {
    if (folder) await withFailureToast('重命名失败，请重试', space.folders.renameFolder(folder.id, name))
    else await withFailureToast('创建失败，请重试', space.folders.createFolder(name, folderId))
    toast.success(folder ? '已重命名' : '文件夹已创建')
  }
  const remove = async () => {
    if (!folder) return
    const work = async () =>
      toast.success(await withFailureToast('删除失败，请重试', space.folders.deleteFolder(folder.id)))
    // The user may have closed this dialog and opened another one meanwhile, which must stay open.
    if (await run(work)) setEdit((now) => (now === edit ? undefined : now))
  }
  return {
    onCreate: () => setEdit({ action: 'create' }),
    onRename: begin('rename'),
    onMove: space.folders.moveFolder && begin('move'),
    onDelete: begin('delete'),
    folderDialogs: (
      <>
        <NameSheet
          open={action === 'create' || action === 'rename'}
          onClose={close}
          title={folder ? '重命名文件夹' : '新建文件夹'}
          label="文件夹名称"
          placeholder="请输入文件夹名称"
          initialName={folder?.name}
          maxLength={50}
          submitLabel="确定"
          onSubmit={saveName}
        />
        <DriveMoveSheet
          open={action === 'move'}
          onClose={close}
          count={1}
          space={space}
          movingFolder={folder}
          onMove={async (place) => {
            if (folder) await space.folders.moveFolder?.(folder.id, place)
            toast.success('文件夹已移动')
          }}
        />
        <DeleteConfirmDialog
          open={action === 'delete'}
          onOpenChange={close}
          onConfirm={() => void remove()}
          isDeleting={isBusy}
          title="删除文件夹"
          description={`确定删除「${folder?.name ?? ''}」及其子文件夹吗？${space.folders.afterDeletion}`}
        />
      </>
    ),
  }
}
