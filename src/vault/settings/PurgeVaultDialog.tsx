import { TriangleAlert } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { useSecondsLeft } from '@/ui/form/useSecondsLeft'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/ui/overlays/AlertDialog'

interface PurgeVaultDialogProps {
  fileCount: number
  /** Shows a warning that text in chat messages may be deleted too. */
  hasWords?: boolean
  isDeleting: boolean
  onClose: () => void
  onConfirm: () => void
}

const SECONDS_TO_READ = 5

/** The delete button is disabled for five seconds, so the user has time to read the warning. */
export function PurgeVaultDialog({ fileCount, hasWords, isDeleting, onClose, onConfirm }: PurgeVaultDialogProps) {
  const [secondsLeft] = useSecondsLeft(SECONDS_TO_READ)
  const label = isDeleting ? '删除中…' : secondsLeft ? `确认删除（${secondsLeft}s）` : '确认删除'
  return (
    <AlertDialog open onOpenChange={(isOpen) => !isOpen && !isDeleting && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle className="flex items-center gap-2">
            <TriangleAlert className="size-5 text-destructive" />
            关闭并删除全部内容
          </AlertDialogTitle>
          <AlertDialogDescription className="text-pretty wrap-anywhere break-keep">
            将永久删除隐私空间内的 <span className="whitespace-nowrap">{fileCount} 个文件</span>
            与所有隐私目录，并清除解锁密码与主密钥信封，
            <span className="text-foreground">删除后无法恢复。</span>
            {hasWords && '消息里若没有其他文件，所配的文字会一起删除。'}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isDeleting}>取消</AlertDialogCancel>
          <Button
            variant="destructive"
            busy={isDeleting}
            disabled={isDeleting || secondsLeft > 0}
            onClick={onConfirm}
            className="tabular-nums"
          >
            {label}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
