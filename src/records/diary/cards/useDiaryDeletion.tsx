import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { DiariesApi } from '@/services/DiariesApi'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { removeDeletedDiary } from '../list/diaryCaches'
import { useDeletedDiariesStore } from './deletedDiaries'

/** Moves diaries to the trash once the user has confirmed it. The dialog belongs into the page. */
export function useDiaryDeletion(onDeleted?: () => void): { askToDelete: (id: string) => void; dialog: ReactNode } {
  const [id, setId] = useState<string>()
  const [isDeleting, setIsDeleting] = useState(false)

  const remove = async (deletedId: string) => {
    setIsDeleting(true)
    try {
      await DiariesApi.delete(deletedId)
      useDeletedDiariesStore.getState().markAsDeleted(deletedId)
      await removeDeletedDiary(deletedId)
      toast.success('日记已移到回收站', { description: '30天内可在回收站中恢复' })
      onDeleted?.()
    } catch (failure) {
      appLogger.error('[Diaries] Failed to delete diary', { error: failureText(failure) })
      toast.error('删除失败')
    } finally {
      setIsDeleting(false)
      setId(undefined)
    }
  }
  return {
    askToDelete: setId,
    dialog: (
      <DeleteConfirmDialog
        open={id !== undefined}
        onOpenChange={(open) => !open && setId(undefined)}
        isDeleting={isDeleting}
        onConfirm={() => id && void remove(id)}
      />
    ),
  }
}
