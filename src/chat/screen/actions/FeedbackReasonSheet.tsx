import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { Button } from '@/ui/form/Button'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import type { MessageRating } from './messageFeedback'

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
  /** The reasons and the comment so far. */
  draft: MessageRating
  onChange: (draft: MessageRating) => void
  onClose: () => void
  isSubmitting: boolean
  onSubmit: (draft: MessageRating) => void
}

export function FeedbackReasonSheet(props: FeedbackReasonSheetProps) {
  const { messageId, draft, onChange, onClose, isSubmitting, onSubmit } = props
  useFormDraft('rating', messageId, draft, onChange, isSubmitting)
  const { reasons = [] } = draft
  const toggle = (key: string) =>
    onChange({ ...draft, reasons: reasons.includes(key) ? reasons.filter((each) => each !== key) : [...reasons, key] })
  return (
    <BottomSheet
      open
      onClose={onClose}
      isBusy={isSubmitting}
      title="你觉得什么让你不满意？"
      footer={
        <Button className="w-full" busy={isSubmitting} onClick={() => onSubmit({ ...draft, reasons })}>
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
        value={draft.comment ?? ''}
        onChange={({ target }) => onChange({ ...draft, comment: target.value })}
      />
    </BottomSheet>
  )
}
