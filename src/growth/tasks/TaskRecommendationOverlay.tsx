/*
 * Shows the offered tasks in a dialog as a horizontal strip of cards, which the user moves by
 * swiping or with the dots and answers one at a time. The visible index and the answered ids are
 * kept here, while the caller sends the decisions and reports a running request back through the
 * busy prop. After each decision the strip moves to a card that still has no answer, and the
 * overlay closes when there is none. A pending level-up gift keeps the dialog closed without
 * losing this state.
 */
import { BellOff } from 'lucide-react'
import { useEffect, useRef, useState, type PointerEvent } from 'react'
import type { SystemTask } from '@/services/SystemApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Dialog, DialogContent, DialogTitle } from '@/ui/overlays/Dialog'
import { Surface } from '@/ui/overlays/Surface'
import { playRewardChime } from '../template/chimes'
import type { GrowthTemplate } from '../template/growthTemplates'
import { growthTheme } from '../template/growthTheme'
import { useLevelUpGiftStore } from '../template/useLevelUpGiftStore'
import { TaskGradeBadge } from './TaskGradeBadge'
import { formatTaskDeadline, getTaskGrade, toMinutes } from './taskTexts'

const OPENING_LINES: Partial<Record<string, string>> = {
  cultivation: '叮！本系统已推演宿主当前境况，特发布以下历练任务。',
  arena: '叮——竞技系统已就位，今日赛程已生成，请查收。',
}
/**
 * Used for a template that has no entry above, such as stellar.
 */
const OPENING_LINE = '叮——星轨捕捉到新的轨迹异动，为你推演了今日的星图指引。'

interface TaskRecommendationOverlayProps {
  tasks: readonly SystemTask[]
  template: GrowthTemplate
  /**
   * Blocks the decision buttons and the dismiss button while a request runs. Swiping and the dots
   * keep working.
   */
  busy: boolean
  onDecide: (task: SystemTask, isAccepted: boolean) => void
  /** Called after the last card, and when the user closes the overlay without a decision. */
  onClose: () => void
  onDismissToday: () => void
}

/** Today's new tasks, one card at a time. */
export function TaskRecommendationOverlay(props: TaskRecommendationOverlayProps) {
  const { tasks, template, busy, onDecide, onClose, onDismissToday } = props
  const [current, setCurrent] = useState(0)
  // Kept apart from the tasks, which still include the answered ones, so that the positions on the
  // strip don't shift after a decision.
  const [answered, setAnswered] = useState<readonly string[]>([])
  // The overlay waits while the level-up dialog is open. If a level-up is announced later, its dialog waits for the
  // overlay.
  const isOpen = useLevelUpGiftStore((store) => !store.pendingGift)
  // Plays for the first card and again whenever another card comes into view. If the overlay has
  // to wait for the level-up dialog, the sound waits too.
  useEffect(() => {
    if (isOpen) playRewardChime()
  }, [current, isOpen])
  // The index is clamped, so a swipe beyond the first or last card changes nothing and plays no
  // sound.
  const swipe = useSwipe((step) => setCurrent((at) => Math.min(Math.max(at + step, 0), tasks.length - 1)))

  // Looks for an unanswered card after the current one first, then from the start. With cards A, B
  // and C, a user who skips A and answers B goes to C, then back to A, and the answer to A closes
  // the overlay.
  const decide = (task: SystemTask, isAccepted: boolean) => {
    if (busy || answered.includes(task.id)) return
    // Built as a local value because answered keeps its old content until the next render, and the
    // search below must already leave out this task.
    const all = [...answered, task.id]
    setAnswered(all)
    onDecide(task, isAccepted)
    // Cards that the user has skipped are shown again before the overlay closes.
    const next = [...tasks.slice(current + 1), ...tasks].find(({ id }) => !all.includes(id))
    if (next) setCurrent(tasks.indexOf(next))
    else onClose()
  }
  // The strip moves by its own width per card, so the third card is at -200%. Cards out of view
  // stay mounted but inert, which keeps the keyboard focus off their buttons. The touch-pan-y
  // class leaves vertical scrolling to the browser, while horizontal movements reach the swipe
  // handlers.
  return (
    <Dialog open={isOpen} onOpenChange={onClose}>
      <DialogContent
        {...growthTheme(template, { background: 'none', border: 0, boxShadow: 'none', backdropFilter: 'none' })}
        data-palette-preview="purple"
        aria-describedby={undefined}
        position="custom"
        showCloseButton={false}
        overlayClassName="bg-black/95 bg-[linear-gradient(var(--primary-soft)_0_0)]"
        className="grown inset-0 m-auto h-fit max-h-dvh w-full content-start justify-items-center gap-5 overflow-x-hidden overflow-y-auto px-0 py-8 sm:max-w-md"
      >
        <div className="px-6 text-center">
          <DialogTitle className="animate-breathe text-(--accent-text)">【系统发布】</DialogTitle>
          <p className="mt-1 text-sm text-balance wrap-anywhere break-keep">
            {OPENING_LINES[template.id] ?? OPENING_LINE}
          </p>
        </div>
        <div {...swipe} className="w-full touch-pan-y overflow-hidden">
          <div
            className="flex transition-transform duration-slide ease-out"
            style={{ transform: `translateX(${-100 * current}%)` }}
          >
            {tasks.map((task, index) => (
              <div key={task.id} inert={index !== current} className="w-full shrink-0 px-6">
                <RecommendedTaskCard
                  task={task}
                  template={template}
                  place={`${index + 1} / ${tasks.length}`}
                  busy={busy || answered.includes(task.id)}
                  onDecide={(isAccepted) => decide(task, isAccepted)}
                />
              </div>
            ))}
          </div>
        </div>
        {tasks.length > 1 && (
          <div className="flex">
            {tasks.map(({ id }, index) => (
              <button
                key={id}
                type="button"
                aria-label={`查看第 ${index + 1} 条任务`}
                aria-current={index === current}
                onClick={() => setCurrent(index)}
                className="grid size-11 place-items-center"
              >
                <span className={cn('size-2 rounded-full', index === current ? 'bg-primary' : 'bg-fill-hover')} />
              </button>
            ))}
          </div>
        )}
        <Button variant="ghost" className="font-normal" disabled={busy} onClick={onDismissToday}>
          <BellOff className="size-4" aria-hidden />
          今日不再弹出
        </Button>
      </DialogContent>
    </Dialog>
  )
}

/**
 * A drag longer than this turns the card at any speed. A shorter one must be faster than the limit
 * below.
 */
const FAR_PX = 60
const FAST_PX_PER_MS = 0.5

/** Detects a swipe to the next or previous card. */
function useSwipe(onStep: (step: 1 | -1) => void) {
  // A ref is enough, because the start of a gesture changes nothing on the screen. Null means that
  // no gesture is in progress.
  const start = useRef<{ x: number; at: number }>(null)
  return {
    onPointerDown: ({ clientX, timeStamp }: PointerEvent) => {
      start.current = { x: clientX, at: timeStamp }
    },
    onPointerUp: ({ clientX, timeStamp }: PointerEvent) => {
      // The pointer may have been pressed outside the strip, or the gesture may have been
      // cancelled.
      if (!start.current) return
      const way = clientX - start.current.x
      // The time counts as at least 1 ms, so that equal time stamps don't cause a division by
      // zero.
      const speed = Math.abs(way) / Math.max(1, timeStamp - start.current.at)
      start.current = null
      // A drag of 80 px counts by distance, and 30 px in 40 ms counts by its speed of 0.75. The
      // same 30 px in 200 ms is ignored, as is a tap that slips by a few pixels, however fast.
      // Moving left is negative and leads to the next card.
      if (Math.abs(way) > FAR_PX || (Math.abs(way) > 10 && speed > FAST_PX_PER_MS)) onStep(way < 0 ? 1 : -1)
    },
    // The browser cancels the pointer when it takes over the gesture, for example to scroll
    // vertically. Without this, the old starting point would remain.
    onPointerCancel: () => {
      start.current = null
    },
  }
}

interface RecommendedTaskCardProps {
  task: SystemTask
  template: GrowthTemplate
  place: string
  /**
   * Also true once this task has been answered, so a card that the user returns to can't be
   * decided twice.
   */
  busy: boolean
  onDecide: (isAccepted: boolean) => void
}

function RecommendedTaskCard({ task, template, place, busy, onDecide }: RecommendedTaskCardProps) {
  const { title, description, rewardCoins, rewardGrowth, requireFocusSeconds = 0, expiresAt } = task
  // The last entry is false for a task without a focus requirement, and the list below skips it.
  // The texts also serve as React keys, so they must differ from each other.
  const gains = [
    `${template.currencyName} +${rewardCoins}`,
    `修为 +${rewardGrowth}`,
    requireFocusSeconds > 0 && `预计 ${toMinutes(requireFocusSeconds)} 分钟`,
  ]
  return (
    <Surface variant="overlay" className="grid justify-items-center gap-3 rounded-panel p-5 text-center shadow-none">
      <p className="flex w-full justify-between text-xs text-muted-foreground tabular-nums">
        <span>个性化任务</span>
        <span>{place}</span>
      </p>
      <TaskGradeBadge grade={getTaskGrade(task)} size="lg" />
      <p className="text-xs text-muted-foreground">任务等级</p>
      <h3 className="text-lg font-semibold text-balance">{title}</h3>
      <p className="text-sm text-balance text-muted-foreground">{description}</p>
      <ul className="flex flex-wrap justify-center gap-2 text-xs tabular-nums">
        {gains.map(
          (gain) =>
            gain && (
              <li key={gain} className="rounded-full bg-fill px-2.5 py-1">
                {gain}
              </li>
            ),
        )}
      </ul>
      {expiresAt && (
        <p className="text-xs text-balance wrap-anywhere break-keep text-muted-foreground">
          限时任务 · {formatTaskDeadline(expiresAt)}，超时奖励作废
        </p>
      )}
      <p className="text-xs text-muted-foreground">完成后可在多份奖励中任选其一</p>
      <div className="grid w-full grid-cols-2 gap-2.5 pt-1">
        <Button variant="outline" disabled={busy} onClick={() => onDecide(false)}>
          暂不接受
        </Button>
        <Button disabled={busy} onClick={() => onDecide(true)}>
          接受任务
        </Button>
      </div>
    </Surface>
  )
}
