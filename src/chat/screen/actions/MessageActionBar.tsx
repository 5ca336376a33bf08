import { RotateCw } from 'lucide-react'
import { useState } from 'react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import type { MessageActionsProps } from '@/chat/screen/messages/messageSlots'
import { Button } from '@/ui/form/Button'
import { audibleText, isRateable, isReply } from './messageAbilities'
import { MessageFeedback } from './MessageFeedback'
import { ReadAloudButton } from './ReadAloudButton'

/** Under the latest reply: hear it, rate it, ask again. The latest card can be heard too. */
export function MessageActionBar({ item, onRegenerate }: MessageActionsProps) {
  const { message, showInlineFeedback = true, isLatestMessage = false, disableFeedback = false } = item
  /** Another device may get a later reply while one still writes what was wrong with this one. */
  const [isExplaining, setIsExplaining] = useState(false)
  const canRate = (showInlineFeedback || isExplaining) && isRateable(message)
  if (disableFeedback || !(canRate || (isLatestMessage && !isReply(message)))) return RegenerateButton(onRegenerate)
  const text = audibleText(message)
  if (!canRate && !text) return RegenerateButton(onRegenerate)
  return (
    <div className="-ml-2 flex items-center gap-3 pt-1">
      {text && <ReadAloudButton messageId={message.id} content={text} />}
      {/* The server can only rate what it knows. */}
      {canRate && !isClientOnlyMessageId(message.id) && (
        <MessageFeedback message={message} onExplaining={setIsExplaining} />
      )}
      {onRegenerate && (
        <Button variant="secondary" size="xs" onClick={onRegenerate}>
          <RotateCw size={13} aria-hidden />
          重新生成
        </Button>
      )}
    </div>
  )
}
