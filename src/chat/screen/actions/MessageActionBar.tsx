import { RotateCw } from 'lucide-react'
import { useState } from 'react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import type { MessageActionsProps } from '@/chat/screen/messages/messageSlots'
import { Button } from '@/ui/form/Button'
import { audibleText, isRateable, isReply } from './messageAbilities'
import { MessageFeedback } from './MessageFeedback'
import { ReadAloudButton } from './ReadAloudButton'

/** The buttons under the latest reply: read aloud, rate, regenerate. The latest card can be read aloud too. */
export function MessageActionBar({ item, onRegenerate }: MessageActionsProps) {
  const { message, showInlineFeedback = true, isLatestMessage = false, disableFeedback = false } = item
  /** The feedback sheet is open. The buttons then stay, even if a later reply arrives from another device. */
  const [isExplaining, setIsExplaining] = useState(false)
  const canRate = (showInlineFeedback || isExplaining) && isRateable(message)
  if (disableFeedback || !(canRate || (isLatestMessage && !isReply(message))))
    return <RegenerateButton onRegenerate={onRegenerate} />
  const text = audibleText(message)
  if (!canRate && !text) return <RegenerateButton onRegenerate={onRegenerate} />
  return (
    <div className="-ml-2 flex items-center gap-3 pt-1">
      {text && <ReadAloudButton messageId={message.id} content={text} />}
      {/* A message that exists only on this device can't be rated on the server. */}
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
