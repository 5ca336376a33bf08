import { messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { ChatMessageItem } from '@/chat/screen/messages/ChatMessageItem'

interface QueuedMessagePreviewProps {
  messages: readonly ChatMessage[]
  isCompact?: boolean
}

/** Messages as they will look in the conversation. */
export const QueuedMessagePreview = ({ messages, isCompact = false }: QueuedMessagePreviewProps) => (
  <div className="grid gap-2">
    {messages.map((message, index) => (
      <ChatMessageItem
        key={message.id}
        message={message}
        previousTime={index ? messageTimeOf(messages[index - 1]!) : undefined}
        hideTimestamp={isCompact || index > 0}
        showGoalReference={false}
        showInlineFeedback={false}
        disableFeedback
        canDelete={false}
        maxWidthClass="max-w-full"
      />
    ))}
  </div>
)
