import { Button } from '@/ui/form/Button'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@/ui/overlays/AlertDialog'
import type { GroupRoomConfirm } from './useGroupRoomActions'

interface GroupConfirmDialogProps {
  question: GroupRoomConfirm
  isConfirming: boolean
  onConfirm: () => void
  onClose: () => void
}

function wordsOf(question: GroupRoomConfirm): { title: string; text: string } {
  if (question.type === 'remove') return { title: '移除成员', text: `确定把「${question.member.name}」移出群聊吗？` }
  return question.type === 'leave'
    ? { title: '退出群聊', text: '退出后将无法查看群内消息，确定退出吗？' }
    : { title: '解散群组', text: '解散后群内消息将不再对成员可见，且无法恢复。确定解散吗？' }
}

export function GroupConfirmDialog({ question, isConfirming, onConfirm, onClose }: GroupConfirmDialogProps) {
  const { title, text } = wordsOf(question)
  return (
    <AlertDialog open onOpenChange={() => !isConfirming && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{text}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isConfirming}>取消</AlertDialogCancel>
          <Button variant="destructive" busy={isConfirming} onClick={onConfirm}>
            {isConfirming ? '处理中...' : '确认'}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
