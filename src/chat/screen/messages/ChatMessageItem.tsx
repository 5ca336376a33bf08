import { CircleAlert, Pencil, Target } from 'lucide-react'
import { Link } from 'wouter'
import { MessageContent, type MessageContentProps } from '@/chat/cards/content/MessageContent'
import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import type { QuotePreview } from '@/chat/engine/summaries/buildQuotePreview'
import { formatMessageTime, messageMinuteKey, messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { isEditable } from '@/chat/screen/actions/messageAbilities'
import { useToday } from '@/core/activity/useToday'
import { formatDateKey } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { JobSteeringStatus } from './JobSteeringStatus'
import { MessageBox } from './menu/MessageBox'
import { MessageReferences } from './MessageReferences'
import { messageSlots } from './messageSlots'
import { QuotedMessageBlock } from './QuotedMessageBlock'

export interface ChatMessageItemProps extends MessageContentProps {
  /** The time of the previous message; undefined for the first one. */
  previousTime?: string
  /** The message is being edited in the composer. */
  isEditing?: boolean
  hideTimestamp?: boolean
  alwaysShowTimestamp?: boolean
  showGoalReference?: boolean
  /** Shows the action buttons below the message. A list sets this only for its last reply. */
  showInlineFeedback?: boolean
  isLatestMessage?: boolean
  disableFeedback?: boolean
  enableSaveAsNote?: boolean
  /** A class with the maximum width of the user's bubbles. */
  maxWidthClass?: string
  canDelete?: boolean
  canRecall?: boolean
  quoteAuthorName?: string

  onDelete?: (id: string) => void
  onRecall?: (id: string) => void
  onEdit?: (id: string, text: string) => void | Promise<void>
  onStartEdit?: (id: string) => void
  onQuote?: (quote: QuotePreview) => void
  onOpenQuotedMessage?: (quote: QuotePreview) => void
  onShareToGroup?: (message: ChatMessage) => void
  onEnterSelection?: (message: ChatMessage) => void
  onStartMultiSelect?: (message: ChatMessage) => void
  onRegenerate?: (id: string) => void
  /** Sends all failed recordings again. */
  onRetryVoice?: () => void
}

/** A message with its time, status, quote, references and actions. */
export function ChatMessageItem(item: ChatMessageItemProps) {
  const { message, showInlineFeedback = true, showGoalReference = true, maxWidthClass = 'max-w-[80%]' } = item
  const { id, role, type, references, quotedMessage, goal, error, jobSteering } = message
  const isUser = role === 'user'
  const { Actions } = messageSlots()

  const hasGoal = isUser && showGoalReference && goal && ['text', 'voice', 'image', 'file'].includes(type)
  const canRegenerate = showInlineFeedback && !isUser && item.onRegenerate && isRepeatable(message)
  const content = (
    <>
      <MessageContent {...item} isUser={isUser} />
      {references && references.length > 0 && <MessageReferences references={references} isUser={isUser} />}
      {hasGoal && <GoalReferenceLink goal={goal} />}
      {quotedMessage && <QuotedMessageBlock quote={quotedMessage} onOpen={item.onOpenQuotedMessage} />}
      <Actions item={item} onRegenerate={canRegenerate ? () => item.onRegenerate!(id) : undefined} />
    </>
  )
  const boxClass = cn('relative flex min-w-0 flex-col', isUser ? `items-end ${maxWidthClass}` : 'w-full items-start')
  return (
    <div
      data-message-id={id}
      data-kept-row={rowKeyOf(message)}
      role="group"
      aria-label={item.quoteAuthorName ?? (isUser ? '你' : '助理')}
      className="flex w-full min-w-0 flex-col gap-2.5"
    >
      <TimeLine {...item} />
      {item.isEditing && isEditable(message) && (
        <p className="flex items-center gap-1 self-end rounded-full bg-fill px-2.5 py-0.5 text-xs text-muted-foreground">
          <Pencil size={12} aria-hidden />
          编辑中
        </p>
      )}
      <div className={cn('flex w-full min-w-0 gap-2', isUser && 'justify-end')}>
        {isUser && error && <FailedMark onRetry={type === 'voice' ? item.onRetryVoice : undefined} />}
        <MessageBox item={item} className={boxClass}>
          {content}
        </MessageBox>
      </div>
      {isUser && jobSteering && <JobSteeringStatus steering={jobSteering} />}
    </div>
  )
}

/** Whether a failed reply can be regenerated. Not if it has saved a bill: the bill would then be saved twice. */
function isRepeatable({ type, sending, retryable, error, savedFinanceIds }: ChatMessage): boolean {
  if (sending || retryable === false) return false
  return type === 'text' ? Boolean(retryable) : type === 'bot' && Boolean(error) && !savedFinanceIds?.length
}

/** The time above the first message of each minute. Where a new day begins, the time has a line at both sides. */
function TimeLine({ message, previousTime, hideTimestamp, alwaysShowTimestamp }: ChatMessageItemProps) {
  const time = messageTimeOf(message)
  const text = formatMessageTime(time, useToday())
  const isNewMinute = previousTime === undefined || messageMinuteKey(previousTime) !== messageMinuteKey(time)
  if (hideTimestamp || !text || !(alwaysShowTimestamp || isNewMinute)) return null
  const previousDay = formatDateKey(previousTime ?? '')
  const startsDay = previousDay && previousDay !== formatDateKey(time)
  return (
    <p
      data-time-line
      className={cn(
        'flex items-center justify-center gap-3 py-1 text-xs text-muted-foreground tabular-nums',
        startsDay && 'before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border',
      )}
    >
      {text}
    </p>
  )
}

const FailedMark = ({ onRetry }: { onRetry?: () => void }) => (
  // As high as a bubble with one line, so that the icon is vertically centred beside such a bubble.
  <span className="flex h-11 shrink-0 items-center gap-2">
    {onRetry && (
      <button
        type="button"
        className={cn(TOUCH_AREA, 'text-xs text-primary')}
        onClick={(event) => {
          event.stopPropagation()
          onRetry()
        }}
      >
        重发
      </button>
    )}
    <CircleAlert size={18} role="img" aria-label="发送失败" className="text-destructive" />
  </span>
)

const GoalReferenceLink = ({ goal }: { goal: { id: string; title?: string; color?: string } }) => (
  <Link
    href={`/goal-detail?id=${encodeURIComponent(goal.id)}`}
    className="mt-1.5 flex max-w-full items-center gap-1.5 text-xs text-muted-foreground"
  >
    <i className="size-1.5 shrink-0 rounded-full bg-primary" style={{ background: goal.color }} />
    <Target size={14} aria-hidden className="shrink-0" />
    <span className="truncate">{goal.title}</span>
  </Link>
)
