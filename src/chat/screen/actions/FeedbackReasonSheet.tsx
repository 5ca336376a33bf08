import { useState } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { Button } from '@/ui/form/Button'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { rateMessage, RATING_FAILED, type MessageRating } from './messageFeedback'

const FEEDBACK_REASONS = {
  not_smart: '回答不够智能',
  harmful: '有害/不安全',
  false_info: '信息虚假',
  unhelpful: '没有帮助',
  privacy: '隐私相关',
  forget_context: '遗忘上下文/失忆',
  memory_misuse: '记忆使用不当/错误',
  other: '其他',
}

interface FeedbackReasonSheetProps {
  messageId: string
  /** The reasons and the comment that the user has already sent. */
  rating: MessageRating
  onClose: () => void
  onSubmitted: () => void
}

/** Asks what was wrong with a reply, and rates it with "thumbs down". */
export function FeedbackReasonSheet({ messageId, rating, onClose, onSubmitted }: FeedbackReasonSheetProps) {
  const [form, setForm] = useState({ reasons: rating.reasons ?? [], comment: rating.comment ?? '' })
  const { isBusy, run } = useFormDraft('rating', messageId, form, setForm)
  const { reasons, comment } = form
  const toggle = (key: string) =>
    setForm({ ...form, reasons: reasons.includes(key) ? reasons.filter((each) => each !== key) : [...reasons, key] })
  const submit = async () => {
    const work = () => rateMessage(messageId, { rating: 'dislike', reasons, comment: comment.trim() || undefined })
    if (await run(work, RATING_FAILED)) onSubmitted()
  }
  return (
    <BottomSheet
      open
      onClose={onClose}
      isBusy={isBusy}
      title="你觉得什么让你不满意？"
      footer={
        <Button className="w-full" busy={isBusy} onClick={() => void submit()}>
          提交
        </Button>
      }
    >
      <div className="flex flex-wrap gap-2 pb-4">
        {Object.entries(FEEDBACK_REASONS).map(([key, label]) => (
          <ChoiceChip key={key} isChosen={reasons.includes(key)} onClick={() => toggle(key)}>
            {label}
          </ChoiceChip>
        ))}
      </div>
      <Textarea
        rows={2}
        maxLength={500}
        aria-label="补充说明"
        placeholder="补充说明（选填）"
        value={comment}
        onChange={({ target }) => setForm({ ...form, comment: target.value })}
      />
    </BottomSheet>
  )
}
