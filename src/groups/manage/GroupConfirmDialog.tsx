import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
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
    <DeleteConfirmDialog
      open
      onOpenChange={() => isConfirming || onClose()}
      title={title}
      description={text}
      confirm="确认"
      isDeleting={isConfirming}
      onConfirm={onConfirm}
    />
  )
}
