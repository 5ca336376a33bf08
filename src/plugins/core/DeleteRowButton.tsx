/*
 * Opens a confirmation dialog from a row's delete button and runs the deletion through the row's
 * shared `act`. While the row is busy with any action, the button is disabled and the dialog
 * ignores attempts to open or close it.
 */
import { useState } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/form/Button'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import type { RowActions } from './useRowActions'

interface DeleteRowButtonProps {
  row: RowActions<'delete'>
  /** The accessible name, if "删除" alone doesn't say what is deleted. */
  ariaLabel?: string
  title: string
  description: string
  failed: string
  onDelete: () => Promise<unknown>
}

/** Deletes the record of a row after a confirmation. */
export function DeleteRowButton({ row, ariaLabel, title, description, failed, onDelete }: DeleteRowButtonProps) {
  const [isAsking, setIsAsking] = useState(false)
  const isDeleting = row.running === 'delete'
  const remove = async () => {
    // If `onDelete` rejects, the success toast is skipped and the rejection passes to `act`.
    const work = async () => {
      await onDelete()
      toast.success('已删除')
    }
    // The dialog closes only when `act` resolves to a truthy value. Otherwise it stays open, so
    // the user can confirm again.
    if (await row.act('delete', work, failed)) setIsAsking(false)
  }
  return (
    <>
      <Button
        variant="destructive"
        size="sm"
        disabled={row.isBusy}
        busy={isDeleting}
        aria-label={ariaLabel}
        onClick={() => setIsAsking(true)}
      >
        删除
      </Button>
      <DeleteConfirmDialog
        open={isAsking}
        onOpenChange={(open) => row.isBusy || setIsAsking(open)}
        title={title}
        description={description}
        isDeleting={isDeleting}
        onConfirm={() => void remove()}
      />
    </>
  )
}
