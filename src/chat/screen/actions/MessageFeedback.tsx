import { ThumbsDown, ThumbsUp } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import type { ChatMessage } from '@/chat/engine/types'
import { useBusy } from '@/ui/form/useBusy'
import { FeedbackReasonSheet } from './FeedbackReasonSheet'
import { MessageActionButton } from './MessageActionButton'
import { rateMessage, useMessageRating, type MessageRating } from './messageFeedback'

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
  const [draft, keepDraft] = useState<MessageRating>()
  const setDraft = (changed: MessageRating | undefined) => {
    keepDraft(changed)
    onExplaining?.(changed !== undefined)
  }
  const { isBusy, run } = useBusy()
  const isLiked = current.rating === 'like'
  const isDisliked = current.rating === 'dislike'

  const submit = async (rating: MessageRating, thanks = THANKS) => {
    if (!(await run(() => rateMessage(message.id, rating), '反馈提交失败，请稍后重试'))) return
    setDraft(undefined)
    toast.success(thanks)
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
        onClick={() => setDraft(isDisliked ? current : {})}
      >
        <ThumbsDown size={16} aria-hidden />
      </MessageActionButton>
      {draft && (
        <FeedbackReasonSheet
          messageId={message.id}
          draft={draft}
          onChange={setDraft}
          onClose={() => setDraft(undefined)}
          isSubmitting={isBusy}
          onSubmit={({ reasons, comment }) =>
            void submit({ rating: 'dislike', reasons, comment: comment?.trim() || undefined })
          }
        />
      )}
    </>
  )
}
