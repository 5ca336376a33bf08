import { CircleQuestionMark, RotateCw } from 'lucide-react'
import { CARD_STACK, CardHead } from '@/chat/cards/CardParts'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { Button } from '@/ui/form/Button'

interface JobPendingQuestionCardProps {
  /** How many questions are open. */
  count: number
  /** Why the last submission failed. */
  error?: string | null
  isSubmitting?: boolean
  onOpen: () => void
}

/** Tells the user that a task is waiting for answers. */
export const JobPendingQuestionCard = ({ count, error, isSubmitting, onOpen }: JobPendingQuestionCardProps) => (
  <MessageCardShell className={CARD_STACK}>
    <CardHead
      icon={<IconTile icon={CircleQuestionMark} className="bg-fill text-primary" />}
      title={`待你确认 ${count} 个问题`}
      line={error ? '上次提交失败，草稿已保留，请重新提交' : '任务在等你确认，确认后继续执行'}
      end={
        <Button size="sm" disabled={isSubmitting} onClick={onOpen}>
          {error && <RotateCw size={15} aria-hidden />}
          {error ? '重新提交' : '去确认'}
        </Button>
      }
    />
    {error && <p className="text-xs text-destructive">{error}</p>}
  </MessageCardShell>
)
