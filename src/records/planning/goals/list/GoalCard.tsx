import { Calendar, ChevronDown, Circle, CircleCheck, CirclePause, Target, Trash2 } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useToday } from '@/core/activity/useToday'
import type { Goal, KeyResult } from '@/services/GoalsApi'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { dayOf, isPaused, updatedText } from '../data/goalNumbers'

interface GoalView extends Pick<Partial<Goal>, 'description' | 'completedDate' | 'isActive' | 'lastUpdate'> {
  id: string
  title: string
  progress: number
  keyResults?: readonly Pick<KeyResult, 'id' | 'text' | 'completed'>[]
  daysLeft?: number | null
}

interface GoalCardProps {
  goal: GoalView
  onClick?: () => void
  inChat?: boolean
  deleted?: boolean
  /** Shown at the end of the title's line. */
  headerRight?: ReactNode
  /** Whether the user has moved to this card with the arrow keys. */
  active?: boolean
  /** Whether the goal is open in the detail pane. */
  isOpen?: boolean
}

/** A summary of a goal, with its progress and the days that are left. */
export function GoalCard({ goal, onClick, inChat = false, deleted = false, ...place }: GoalCardProps) {
  if (deleted)
    return (
      <MessageCardShell inChat={inChat}>
        <p className="flex items-center gap-2 text-muted-foreground">
          <Trash2 size={16} aria-hidden />
          目标已删除
        </p>
      </MessageCardShell>
    )
  const content = <GoalCardContent goal={goal} inChat={inChat} onClick={onClick} headerRight={place.headerRight} />
  if (inChat)
    return (
      <MessageCardShell inChat onClick={onClick} openLabel={false}>
        {content}
      </MessageCardShell>
    )
  return (
    <article
      data-surface="content"
      data-list-row-id={onClick && goal.id}
      data-list-active={place.active || undefined}
      aria-current={place.isOpen || undefined}
      onClick={onClick}
      className={cn(
        'rounded-card px-4 py-3.5 transition-colors',
        onClick && 'cursor-pointer hover:border-primary-line',
        place.isOpen && 'border-primary-line ring-1 ring-primary-line',
        place.active && 'ring-2 ring-ring',
      )}
    >
      {content}
    </article>
  )
}

type ContentProps = Pick<GoalCardProps, 'goal' | 'onClick' | 'headerRight'> & { inChat: boolean }

function GoalCardContent({ goal, inChat, onClick, headerRight }: ContentProps) {
  const today = useToday()
  // The user can also complete a goal while some of its key results are open.
  const isCompleted = goal.progress === 100 || !!goal.completedDate
  const isStopped = isPaused({ isActive: goal.isActive ?? true, completedDate: goal.completedDate })
  const StateIcon = isCompleted ? CircleCheck : isStopped ? CirclePause : Target
  const isQuiet = isCompleted || goal.isActive === false
  const title = <span className="line-clamp-2">{goal.title}</span>
  return (
    <div className="@container grid gap-2.5">
      <div className="flex min-h-6.5 items-center gap-2">
        <StateIcon
          size={20}
          aria-hidden
          className={cn('shrink-0 text-muted-foreground', isCompleted ? 'text-success' : isStopped && 'text-warning')}
        />
        <h3 className={cn('min-w-0 grow text-base font-semibold wrap-anywhere', isQuiet && 'text-muted-foreground')}>
          {inChat || !onClick ? (
            title
          ) : (
            <button type="button" className="block text-left">
              {title}
            </button>
          )}
        </h3>
        {isCompleted && <StateBadge className="bg-success-soft text-success">已完成</StateBadge>}
        {isStopped && <StateBadge className="bg-warning-soft text-warning">暂停中</StateBadge>}
        {headerRight}
      </div>
      <div className="flex items-center gap-3 text-xs text-muted-foreground">
        {/* Hidden from screen readers, because the progress bar tells them both the label and the value. */}
        <span aria-hidden>目标进度</span>
        <ProgressBar value={goal.progress} ariaLabel="目标进度" className={cn('grow', isQuiet && '[&>div]:bg-input')} />
        <b aria-hidden className="min-w-8.5 text-right font-semibold text-foreground tabular-nums">
          {goal.progress}%
        </b>
      </div>
      {goal.description && (
        <p className="line-clamp-2 font-serif text-sm leading-reading text-pretty select-text">{goal.description}</p>
      )}
      {!!goal.keyResults?.length && <KeyResultsDisclosure keyResults={goal.keyResults} isFirstOpen={!inChat} />}
      <p className="flex items-center justify-between gap-3 text-xs text-muted-foreground tabular-nums">
        {isCompleted ? (
          goal.completedDate ? (
            `已于 ${dayOf(goal.completedDate)} 完成`
          ) : (
            '已完成'
          )
        ) : (
          <>
            <span className="flex items-center gap-1.5">
              <Calendar size={14} aria-hidden />
              {goal.daysLeft ?? '—'}天剩余
            </span>
            <span>{updatedText(goal.lastUpdate, today)}更新</span>
          </>
        )}
      </p>
      {inChat && onClick && (
        <button
          type="button"
          onClick={(event) => {
            event.stopPropagation()
            onClick()
          }}
          className={`${TOUCH_AREA} justify-self-start text-xs text-primary`}
        >
          行动 · 目标 — 查看目标
        </button>
      )}
    </div>
  )
}

const StateBadge = ({ className, children }: { className: string; children: string }) => (
  <span className={cn('shrink-0 rounded-full px-2 py-0.5 text-xs', className)}>{children}</span>
)

interface KeyResultsDisclosureProps {
  keyResults: NonNullable<GoalView['keyResults']>
  isFirstOpen: boolean
}

function KeyResultsDisclosure({ keyResults, isFirstOpen }: KeyResultsDisclosureProps) {
  const [isOpen, setOpen] = useState(isFirstOpen)
  const listId = useId()
  return (
    // Clicks in here must not open the goal.
    <div onClick={(event) => event.stopPropagation()} className="cursor-auto">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={listId}
        onClick={() => setOpen(!isOpen)}
        className={`${TOUCH_AREA} flex items-center gap-1 text-xs text-muted-foreground`}
      >
        关键成果 · {keyResults.length} 项
        <ChevronDown size={14} aria-hidden className={cn(!isOpen && '-rotate-90')} />
      </button>
      {isOpen && (
        <ul id={listId} className="grid grid-cols-1 gap-x-6 pt-1 @lg:grid-cols-2">
          {keyResults.map(({ id, text, completed }) => (
            <li key={id} className="flex min-h-7 min-w-0 items-center gap-2.5 text-sm">
              {completed ? (
                <CircleCheck size={16} role="img" aria-label="已完成" className="shrink-0 text-primary" />
              ) : (
                <Circle size={16} role="img" aria-label="未完成" className="shrink-0 text-muted-foreground" />
              )}
              <span className={cn('truncate', completed && 'text-muted-foreground line-through decoration-input')}>
                {text}
              </span>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
