import { Bell, Check, Flame, LoaderCircle, type LucideIcon } from 'lucide-react'
import { useEffect, useRef, type ReactNode } from 'react'
import type { Habit } from '@/services/HabitsApi'
import { cn } from '@/ui/cn'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { HabitIcon } from '../HabitIcon'

interface HabitListItemProps {
  habit: Habit
  /** A link has opened this habit, so it is highlighted and scrolled into view. */
  isWanted: boolean
  isTicking: boolean
  isLocked: boolean
  onToggle: () => void
  onOpen: () => void
}

export function HabitListItem({ habit, isWanted, isTicking, isLocked, onToggle, onOpen }: HabitListItemProps) {
  const { id, name, icon, todayChecked } = habit
  const row = useRef<HTMLLIElement>(null)
  useEffect(() => {
    if (isWanted) row.current?.scrollIntoView({ block: 'nearest' })
  }, [isWanted])
  return (
    <li
      ref={row}
      id={isWanted ? `habit-${id}` : undefined}
      className={cn(
        // The scroll margin keeps the row clear of the composer and the tab bar, which cover the bottom of the page.
        'relative flex scroll-mb-40 items-center pr-4 before:absolute before:top-0 before:right-0 before:left-16 before:h-px before:bg-border first:before:hidden',
        isWanted && 'rounded-card before:hidden shadow-[inset_0_0_0_1px_var(--primary)]',
      )}
    >
      <button
        type="button"
        aria-label={`编辑习惯：${name}`}
        onClick={onOpen}
        className="flex min-w-0 grow gap-3 py-3 pr-3 pl-4 text-left -outline-offset-2"
      >
        <HabitIcon icon={icon} />
        <span className="min-w-0 grow">
          <b className="block truncate text-base leading-5.5 font-semibold md:text-sm md:leading-5.5">{name}</b>
          <HabitFacts habit={habit} />
        </span>
      </button>
      <button
        type="button"
        aria-pressed={todayChecked}
        aria-label={`${todayChecked ? '取消今日打卡' : '今日打卡'}：${name}`}
        disabled={isLocked}
        aria-busy={isTicking || undefined}
        onClick={onToggle}
        className={cn(
          'relative grid size-9 shrink-0 place-items-center rounded-full border-[1.5px] transition-colors after:absolute after:-inset-1.5 disabled:cursor-not-allowed',
          todayChecked ? 'border-transparent bg-primary-soft text-primary' : 'border-input enabled:hover:bg-fill',
        )}
      >
        {isTicking ? (
          <LoaderCircle className="size-4 animate-spin text-muted-foreground" aria-hidden />
        ) : (
          todayChecked && <Check className="size-4.5" strokeWidth={2.5} aria-hidden />
        )}
      </button>
    </li>
  )
}

function HabitFacts({ habit }: { habit: Habit }) {
  const { frequencyType, weeklyCount, weeklyTarget, currentStreak, totalCount, description } = habit
  const { startDate, endDate, creditReward = 0, reminderEnabled, reminderTime } = habit
  const isWeekly = frequencyType === 'weekly'
  return (
    <>
      <Fact icon={Flame}>
        {isWeekly ? `本周 ${weeklyCount}/${weeklyTarget} 次` : `连续 ${currentStreak} 天`} · 累计 {totalCount} 次
      </Fact>
      {description && <span className="mt-0.5 line-clamp-2 text-xs text-muted-foreground">{description}</span>}
      {(startDate || endDate) && (
        <Fact>
          {startDate || '不限'} 至 {endDate || '不限'}
        </Fact>
      )}
      {creditReward > 0 && (
        <span className="mt-1 flex">
          <StatusBadge tone="soft">今日打卡 +{creditReward} 积分</StatusBadge>
        </span>
      )}
      {reminderEnabled && reminderTime && <Fact icon={Bell}>{reminderTime} 提醒</Fact>}
      {isWeekly && (
        <span aria-hidden className="mt-2 block h-1 max-w-48 overflow-hidden rounded-full bg-fill-hover">
          <span
            className="block h-full rounded-full bg-primary"
            style={{ width: `${Math.min(weeklyCount / Math.max(weeklyTarget, 1), 1) * 100}%` }}
          />
        </span>
      )}
    </>
  )
}

const Fact = ({ icon: Icon, children }: { icon?: LucideIcon; children: ReactNode }) => (
  <span className="mt-0.5 flex items-center gap-1 text-xs text-muted-foreground tabular-nums">
    {Icon && <Icon className="size-3.5 shrink-0" aria-hidden />}
    <span>{children}</span>
  </span>
)
