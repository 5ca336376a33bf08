import { ThumbsDown, ThumbsUp } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import type { ChatMessage } from '@/chat/engine/types'
import { useBusy } from '@/ui/form/useBusy'
import { FeedbackReasonSheet } from './FeedbackReasonSheet'
import { MessageActionButton } from './MessageActionButton'
import { rateMessage, RATING_FAILED, useMessageRating, type MessageRating } from './messageFeedback'

const THANKS = '感谢你的反馈'

interface MessageFeedbackProps {
  message: ChatMessage
  isInMenu?: boolean
  /** Called when the sheet that asks for the reasons of a "thumbs down" opens or closes. */
  onExplaining?: (isExplaining: boolean) => void
}

/** The buttons "thumbs up" and "thumbs down" of a reply. "Thumbs down" opens a sheet that asks for the reasons. */
export function MessageFeedback({ message, isInMenu, onExplaining }: MessageFeedbackProps) {
  const current = useMessageRating(message)
  const [isExplaining, setIsExplaining] = useState(false)
  const explain = (isOpen: boolean) => {
    setIsExplaining(isOpen)
    onExplaining?.(isOpen)
  }
  const { isBusy, run } = useBusy()
  const isLiked = current.rating === 'like'
  const isDisliked = current.rating === 'dislike'

  const submit = async (rating: MessageRating, thanks = THANKS) => {
    if (await run(() => rateMessage(message.id, rating), RATING_FAILED)) toast.success(thanks)
  }

  return (
    <>
      <MessageActionButton
        label={isLiked ? '取消点赞' : '点赞'}
        caption={isInMenu ? '有用' : undefined}
        isPressed={isLiked}
        disabled={isBusy}
        onClick={() => void (isLiked ? submit({ rating: 'none' }, '已取消反馈') : submit({ rating: 'like' }))}
      >
        <ThumbsUp size={16} aria-hidden />
      </MessageActionButton>
      <MessageActionButton
        label={isDisliked ? '已反馈，可修改' : '点踩'}
        caption={isInMenu ? '没用' : undefined}
        isPressed={isDisliked}
        disabled={isBusy}
        onClick={() => explain(true)}
      >
        <ThumbsDown size={16} aria-hidden />
      </MessageActionButton>
      {isExplaining && (
        <FeedbackReasonSheet
          messageId={message.id}
          rating={isDisliked ? current : {}}
          onClose={() => explain(false)}
          onSubmitted={() => {
            explain(false)
            toast.success(THANKS)
          }}
        />
      )}
    </>
  )
}
