import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { readAloud } from '@/chat/readAloud/readAloud'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { DiariesApi } from '@/services/DiariesApi'
import { closeInPane } from '@/shell/pane/closeInPane'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { forgetDeletedDiary } from '../list/diaryCaches'
import { useDeletedDiariesStore } from './deletedDiaries'

/** Moves a diary to the trash after the user has confirmed it. The caller has to render `dialog`. */
export function useDiaryDeletion(onDeleted?: () => void): { askToDelete: (id: string) => void; dialog: ReactNode } {
  const [id, setId] = useState<string>()
  const { isBusy, run } = useBusy()

  const remove = async (deletedId: string) => {
    const isDeleted = await run(() => moveToTrash(deletedId).finally(() => setId(undefined)), '删除失败')
    if (isDeleted) onDeleted?.()
  }
  return {
    askToDelete: setId,
    dialog: (
      <DeleteConfirmDialog
        open={id !== undefined}
        onOpenChange={(open) => !open && setId(undefined)}
        isDeleting={isBusy}
        onConfirm={() => id && void remove(id)}
      />
    ),
  }
}

async function moveToTrash(id: string): Promise<void> {
  await DiariesApi.delete(id)
  closeInPane([id])
  if (useReadAloudStore.getState().messageId === `diary:${id}`) readAloud.stop()
  useDeletedDiariesStore.getState().markAsDeleted(id)
  await forgetDeletedDiary(id)
  toast.success('日记已移到回收站', { description: '30天内可在回收站中恢复' })
}
