import { describeMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { truncateText } from '@/core/text/plainText'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'
import { useBusy } from '@/ui/form/useBusy'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'

const PREVIEW_LENGTH = 100

interface MessageDeleteConfirmProps {
  message: ChatMessage
  onDelete: (id: string) => Promise<void>
  onClose: () => void
}

/** Asks for confirmation before a message is deleted permanently. If the deletion fails, the dialog stays open. */
export function MessageDeleteConfirm({ message, onDelete, onClose }: MessageDeleteConfirmProps) {
  const { isBusy, run } = useBusy()
  const preview = truncateText(maskSecretsInText(describeMessage(message)).trim(), PREVIEW_LENGTH, '')
  return (
    <DeleteConfirmDialog
      open
      title="永久删除这条消息？"
      description={preview ? `「${preview}」将永久删除。` : '此消息删除后无法恢复。'}
      isDeleting={isBusy}
      onConfirm={() => void run(() => onDelete(message.id), '删除消息失败，请重试')}
      onOpenChange={(open) => !open && !isBusy && onClose()}
    />
  )
}
