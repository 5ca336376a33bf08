import { Download, ExternalLink, FolderInput, Lock, LockOpen, PenLine, Share2, Trash2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import type { DriveItem } from '@/services/driveApi'
import { hasApkExtension } from '@/shell/pane/installerPackages'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { NameSheet } from '@/ui/sheets/NameSheet'
import { useStableHandlers } from '@/ui/useStableHandlers'
import type { SelectionAction } from '../files/DriveSelectionBar'
import type { DriveSpace } from '../files/DriveSpace'
import { withFailureToast } from '../files/showFailureToast'
import { useDriveDelete } from '../files/useDriveDelete'
import { useDriveDownloadMany } from '../files/useDriveDownloadMany'
import type { DriveSelection } from '../files/useDriveSelection'
import { useShareFiles } from '../files/useShareFiles'
import { DriveMoveSheet } from '../folders/DriveMoveSheet'
import { downloadPages } from '../webpages/downloadPages'
import type { MediaLook } from './MediaLook'

interface FileActionsOptions {
  space: DriveSpace
  folderId: string | null
  selection: DriveSelection
  selected: readonly DriveItem[]
  look: Pick<MediaLook, 'noun' | 'fallbackName' | 'renaming' | 'afterDeletion' | 'isPages' | 'hasTitles'>
  onOpen: (item: DriveItem) => void
  /** Called with files that were deleted or moved into or out of the private space. */
  onGone: (ids: readonly string[]) => void
  /** Called with files that were moved to another folder. They still exist, so playback continues. */
  onMoved: (ids: readonly string[]) => void
}

/** The actions for the selected files, with their sheets and dialogs. */
export function useFileActions(options: FileActionsOptions): { actions: SelectionAction[]; dialogs: ReactNode } {
  const { space, folderId, selection, selected, look, onOpen, onGone, onMoved } = options
  const {
    noun,
    fallbackName,
    renaming = {},
    isPages = false,
    hasTitles = false,
    afterDeletion = '删除后将移入回收站，可在回收站中恢复。',
  } = look
  /** Keeps the files for which the sheet was opened: a refresh may remove them from the selection meanwhile. */
  const [asking, setAsking] = useState<{ for: 'move' | 'rename'; items: readonly DriveItem[] }>()
  const { items: asked = [] } = asking ?? {}
  const [renamed] = asked
  const only = selected.length === 1 ? selected[0] : undefined

  const { openShare, shareSheet } = useShareFiles(space, selection.clear)
  // Called after the download. It only deselects the saved files, because the user may have selected others meanwhile.
  const { onPartlySaved } = useStableHandlers({
    onPartlySaved: (saved: readonly string[]) =>
      selection.setSelection(new Set([...selection.ids].filter((id) => !saved.includes(id)))),
  })
  const { downloadMany, downloadConfirmDialog } = useDriveDownloadMany<DriveItem>({
    save: space.save,
    isPrivate: space.isPrivate,
    fallbackName,
    onPartlySaved,
  })
  const { targets, requestDelete, cancelDelete, confirmDelete } = useDriveDelete<DriveItem>({
    deleteItem: space.deleteFile,
    isForGood: space.isPrivate,
    onRemoved: ({ id }) => onGone([id]),
    onSettled: (gone) => void space.forgetFiles(gone.map(({ id }) => id)),
  })
  const { isBusy: isSavingPages, run: runDownload } = useBusy()
  const savePages = async () => {
    const saved = await downloadPages(selected, space.save)
    if (saved.length < selected.length) onPartlySaved(saved)
  }
  const { isBusy: isSwitching, run } = useBusy()
  const switchPrivacy = async () => {
    const moved = (await space.switchPrivacy?.(selected)) ?? []
    if (moved.length) onGone(moved)
  }

  const canShare = space.canShare && !selected.every(({ filename }) => hasApkExtension(filename))
  const actions: (SelectionAction | false | undefined)[] = [
    isPages && only && { key: 'open', icon: ExternalLink, label: '打开', onClick: () => onOpen(only) },
    {
      key: 'download',
      icon: Download,
      label: '下载',
      disabled: isSavingPages,
      onClick: () => (isPages ? void runDownload(savePages) : downloadMany(selected)),
    },
    canShare && { key: 'share', icon: Share2, label: '分享', onClick: () => openShare(selected) },
    only &&
      space.rename && {
        key: 'rename',
        icon: PenLine,
        label: '重命名',
        onClick: () => setAsking({ for: 'rename', items: selected }),
      },
    { key: 'move', icon: FolderInput, label: '移动', onClick: () => setAsking({ for: 'move', items: selected }) },
    space.switchPrivacy && {
      key: 'privacy',
      icon: space.isPrivate ? LockOpen : Lock,
      label: space.isPrivate ? '取消隐私' : isPages ? '加入隐私' : '设为隐私',
      tone: 'warning',
      isBusy: isSwitching,
      onClick: () => void run(switchPrivacy, '操作失败，请重试'),
    },
    {
      key: 'delete',
      icon: Trash2,
      label: isPages && selected.length > 1 ? `删除 ${selected.length} 项` : '删除',
      tone: 'destructive',
      onClick: () => requestDelete(selected),
    },
  ]

  const what = targets.length > 1 ? `选中的 ${targets.length} 个${noun}` : `「${targets[0]?.filename || noun}」`
  const isForGood = space.isPrivate && isPages
  const after = isForGood ? '隐私空间不支持恢复。' : space.isPrivate ? '删除后不可恢复。' : afterDeletion
  const andWords = targets.some(({ hasWords }) => hasWords) ? '消息里若没有其他文件，所配的文字会一起删除。' : ''
  const verb = isForGood ? '永久删除' : '删除'
  const dialogs = (
    <>
      <DeleteConfirmDialog
        open={targets.length > 0}
        onOpenChange={cancelDelete}
        onConfirm={() => void confirmDelete()}
        isDeleting={false}
        title={verb + noun}
        description={`确定${verb}${what}吗？${andWords}${after}`}
      />
      {shareSheet}
      {downloadConfirmDialog}
      <DriveMoveSheet
        open={asking?.for === 'move'}
        onClose={() => setAsking(undefined)}
        count={asked.length}
        space={space}
        onMove={async (place) => {
          toast.success(await space.moveFiles(asked, place, folderId))
          if (place === folderId) selection.clear()
          else onMoved(asked.map(({ id }) => id))
        }}
      />
      <NameSheet
        open={asking?.for === 'rename'}
        onClose={() => setAsking(undefined)}
        title="重命名"
        label="文件名"
        placeholder="请输入文件名"
        maxLength={255}
        {...renaming}
        initialName={(hasTitles && renamed?.title) || renamed?.filename}
        isFileName={!isPages}
        submitLabel="确定"
        onSubmit={async (name) => {
          if (!renamed || !space.rename) return
          toast.success(await withFailureToast('重命名失败，请重试', space.rename(renamed, name)))
          selection.clear()
        }}
      />
    </>
  )
  return {
    // While the files are being moved into or out of the private space, they must not be deleted, for example.
    actions: actions
      .filter((action) => !!action)
      .map((action) => (isSwitching && !action.isBusy ? { ...action, disabled: true } : action)),
    dialogs,
  }
}
