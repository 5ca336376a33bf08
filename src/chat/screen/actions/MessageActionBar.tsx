import { RotateCw } from 'lucide-react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import type { ChatMessage } from '@/chat/engine/types'
import { hasSpeakableText } from '@/chat/readAloud/speechText'
import type { MessageActionsProps } from '@/chat/screen/messages/messageSlots'
import { Button } from '@/ui/form/Button'
import { MessageFeedback } from './MessageFeedback'
import { ReadAloudButton } from './ReadAloudButton'
import { readAloudText } from './readAloudText'

/** Under the latest reply: hear it, rate it, ask again. */
export function MessageActionBar({ item, onRegenerate }: MessageActionsProps) {
  const { message, showInlineFeedback = true, disableFeedback = false } = item
  if (disableFeedback || !showInlineFeedback || !isFinishedReply(message)) return RegenerateButton(onRegenerate)
  const text = readAloudText(message)
  return (
    <div className="-ml-2 flex items-center pt-1">
      {hasSpeakableText(text) && <ReadAloudButton messageId={message.id} content={text} />}
      {/* The server can only rate what it knows. */}
      {!isClientOnlyMessageId(message.id) && <MessageFeedback message={message} />}
      {onRegenerate && (
        <Button variant="secondary" size="xs" className="ml-2" onClick={onRegenerate}>
          <RotateCw size={13} aria-hidden />
          重新生成
        </Button>
      )}
    </div>
  )
}

/** Words of the assistant that are complete; notices have actions of their own. */
function isFinishedReply({ id, role, type, sending, error, isStreaming, content, ...message }: ChatMessage): boolean {
  const isNotice = type === 'text' && (message.noticeType || message.cardType?.startsWith('proactive:'))
  return (
    role === 'assistant' &&
    (type === 'bot' || type === 'text') &&
    !sending &&
    !error &&
    !(type === 'bot' && isStreaming) &&
    !id.startsWith('bot-temp-') &&
    Boolean(content?.trim()) &&
    !isNotice
  )
}
