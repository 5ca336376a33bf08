/*
 * Renders a titled section of system tasks as cards, or a dashed placeholder with a short text
 * when there are none. The status decides what a card offers: a published task can be accepted, a
 * completed one can be claimed, and a claimed or expired one only shows a label. Accepting keeps
 * its busy state inside the card, whereas claiming is controlled from outside through an id that
 * the whole list shares. The cards don't change a task themselves; they call the callbacks and
 * show what the next props say.
 */
import { Check, Gift } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { openFocusForTodo } from '@/records/planning/focus/openFocusForTodo'
import type { SystemTask } from '@/services/SystemApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { Card } from '@/ui/page/Card'
import { ProgressBar } from '@/ui/page/ProgressBar'
import type { GrowthTemplate } from '../template/growthTemplates'
import { TaskGradeBadge } from './TaskGradeBadge'
import { formatTaskDeadline, getTaskGrade, TASK_CATEGORY_LABELS, toMinutes } from './taskTexts'

interface TaskActions {
  template: GrowthTemplate
  /**
   * Returns a promise so that the card can stay busy during the request. onClaim returns nothing,
   * because its progress comes back through claimingId.
   */
  onAccept: (id: string) => Promise<unknown>
  onClaim: (id: string) => void
  /** The id of the task whose reward is being claimed. Only one is claimed at a time. */
  claimingId: string | null
}

function TaskCard({ task, template, claimingId, onAccept, onClaim }: TaskActions & { task: SystemTask }) {
  // The card being claimed shows the busy state, but any claimingId disables the claim button on
  // the other completed cards too.
  const claiming = task.id === claimingId
  // Each task has its own state, so that on a slow connection the user can accept several without waiting.
  const accepting = useBusy()
  // A task without a focus requirement gets 0, which hides the progress row and avoids a division
  // by zero below.
  const { category, status, criterion, requireFocusSeconds: wanted = 0, focusedSeconds, expiresAt } = task
  // Only mutes the text. Whether a click does anything is decided separately: a claimed card still
  // opens its to-do, an expired one doesn't.
  const isOver = status === 'claimed' || status === 'expired'
  // Without a linked to-do, the click leads to the general to-do page instead of a focus session.
  const openTodo = () => (criterion?.todoId ? openFocusForTodo(criterion.todoId, appRouter) : appRouter.push('/todos'))
  // For example, 1500 of 3600 seconds gives 42, and 4000 of 3600 is capped at 100. Because of the
  // rounding, 3590 seconds already show 100%, so the claim button depends on the status and not on
  // this number.
  const percent = wanted > 0 ? Math.min(100, Math.round((focusedSeconds / wanted) * 100)) : 0
  return (
    <Card
      aria-label={task.title}
      onClick={['accepted', 'completed', 'claimed'].includes(status) ? openTodo : undefined}
      className={cn(
        'grid gap-2 px-4 py-3.5',
        category === 'hidden' && 'border-primary-line bg-[linear-gradient(var(--primary-soft)_0_0)]',
        isOver && 'text-muted-foreground',
      )}
    >
      <header className="flex items-center gap-2">
        <TaskGradeBadge grade={getTaskGrade(task)} />
        <h3 className="min-w-0 grow truncate text-base font-semibold">{task.title}</h3>
        <span className="shrink-0 text-xs text-muted-foreground">{TASK_CATEGORY_LABELS[category]}</span>
      </header>
      <p className="text-muted-foreground">{task.description}</p>
      {wanted > 0 && (
        <div className="flex items-center gap-3 text-xs text-muted-foreground tabular-nums">
          <span>
            专注 {toMinutes(focusedSeconds)}/{toMinutes(wanted)} 分钟
          </span>
          <ProgressBar value={percent} ariaLabel="专注进度" className="h-1 grow" />
          <span className="font-semibold text-foreground">{percent}%</span>
        </div>
      )}
      <footer className="flex items-end justify-between gap-3 text-xs tabular-nums">
        <div>
          <span className="mr-3">
            +{task.rewardCoins} {template.currencyName}
          </span>
          +{task.rewardGrowth} 成长
          {expiresAt && (status === 'published' || status === 'accepted') && (
            <span className="mt-0.5 block text-muted-foreground">{formatTaskDeadline(expiresAt)}</span>
          )}
        </div>
        {status === 'published' && (
          <Button
            variant="secondary"
            size="sm"
            busy={accepting.isBusy}
            onClick={() => void accepting.run(() => onAccept(task.id), '领取失败，请稍后重试')}
          >
            领取
          </Button>
        )}
        {status === 'completed' && (
          <Button size="sm" busy={claiming} disabled={!!claimingId} onClick={() => onClaim(task.id)}>
            {!claiming && <Gift className="size-4" aria-hidden />}
            领奖
          </Button>
        )}
        {status === 'claimed' && (
          <span className="flex items-center gap-1 text-success">
            <Check className="size-4" aria-hidden />
            已领奖
          </span>
        )}
        {status === 'expired' && <span>已作废</span>}
      </footer>
    </Card>
  )
}

interface TaskListProps extends TaskActions {
  title: string
  tasks: readonly SystemTask[]
  emptyText?: string
}

/**
 * The props left over in actions go unchanged to each card, so a field added to TaskActions
 * reaches TaskCard without a change here.
 */
export const TaskList = ({ title, tasks, emptyText = '暂无任务', ...actions }: TaskListProps) => (
  <section aria-label={title}>
    <h2 className="px-1 pb-3 text-base font-semibold">{title}</h2>
    {tasks.length === 0 ? (
      <p className="rounded-card border border-dashed px-4 py-6 text-center text-sm text-muted-foreground">
        {emptyText}
      </p>
    ) : (
      <div className="grid gap-stack">
        {tasks.map((task) => (
          <TaskCard key={task.id} task={task} {...actions} />
        ))}
      </div>
    )}
  </section>
)
