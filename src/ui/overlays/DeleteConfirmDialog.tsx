import type { FormEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { Button } from '../form/Button'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog'
import { useTextWhileClosing } from './useTextWhileClosing'

interface DeleteConfirmDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The caller closes the dialog after the deletion has succeeded. */
  onConfirm: () => void
  isDeleting?: boolean
  title?: string
  description?: string
  /** The text of the button, if the action isn't a deletion. */
  confirm?: string
}

export function DeleteConfirmDialog({
  open,
  onOpenChange,
  onConfirm,
  isDeleting = false,
  title = '删除日记',
  description = '确定要删除这篇日记吗？删除后可在回收站中恢复。',
  confirm = '删除',
}: DeleteConfirmDialogProps) {
  const { pageActive, segmentActive } = usePageActivity()
  const close = (next: boolean) => {
    // The user can't close the dialog during the deletion. Otherwise another such question could be open when the
    // deletion ends, and the caller would close that one.
    const mustStay = isDeleting && pageActive && segmentActive
    if (!mustStay) onOpenChange(next)
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    // If this dialog is rendered inside another form, React would submit that form as well.
    event.stopPropagation()
    if (!isDeleting) onConfirm()
  }
  return (
    <AlertDialog open={open} onOpenChange={close}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{useTextWhileClosing(open, title)}</AlertDialogTitle>
          <AlertDialogDescription>{useTextWhileClosing(open, description)}</AlertDialogDescription>
        </AlertDialogHeader>
        <form onSubmit={submit}>
          <AlertDialogFooter>
            <AlertDialogCancel disabled={isDeleting}>取消</AlertDialogCancel>
            <Button type="submit" variant="destructive" busy={isDeleting}>
              {isDeleting ? `${confirm.replace('确认', '') || '处理'}中...` : confirm}
            </Button>
          </AlertDialogFooter>
        </form>
      </AlertDialogContent>
    </AlertDialog>
  )
}
