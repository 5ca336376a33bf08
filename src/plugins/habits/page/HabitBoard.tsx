import { CircleAlert, Plus } from 'lucide-react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import type { Habit } from '@/services/HabitsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineHabit } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { Skeleton } from '@/ui/page/Skeleton'
import { HabitEditorSheet } from '../editor/HabitEditorSheet'
import { HabitCalendar } from './HabitCalendar'
import { HabitListItem } from './HabitListItem'
import { HabitTodaySummary } from './HabitTodaySummary'
import { useHabitPage } from './useHabitPage'

interface HabitBoardProps {
  /** The habit in the editor, or "new". */
  edited: Habit | 'new' | undefined
  onEdit: (habit: Habit | 'new' | undefined) => void
  /** The id of a habit to highlight and scroll to. */
  wantedId?: string | null
}

/** Today's habits and a calendar of all check-ins. */
export function HabitBoard({ edited, onEdit, wantedId }: HabitBoardProps) {
  const page = useHabitPage()
  const isOnline = useOnlineStatus()
  const { list, habits, today, hasFailed, isLocked, tickingId, toggle, reload } = page
  // Habits that haven't started yet or are over can't be checked in today.
  const due = (habits ?? []).filter(
    ({ startDate, endDate }) => (!startDate || startDate <= today) && (!endDate || endDate >= today),
  )
  return (
    <div className="@container">
      {hasFailed && habits && (
        <div
          role="alert"
          className="mt-3 flex min-h-10 items-center gap-2 rounded-control bg-fill py-1 pr-1 pl-3 text-sm"
        >
          <CircleAlert className="size-4 shrink-0 text-warning" aria-hidden />
          <span className="grow">加载失败，当前记录可能不是最新。</span>
          {isOnline && (
            <Button variant="ghost" size="sm" onClick={() => void reload()}>
              重试
            </Button>
          )}
        </div>
      )}
      {habits ? (
        <HabitTodaySummary
          today={today}
          done={due.filter(({ todayChecked }) => todayChecked).length}
          total={due.length}
        />
      ) : (
        <div className="pt-3">{list.isInitialLoading && <Skeleton className="mb-6 h-22.5 rounded-card" />}</div>
      )}
      <div className="grid items-start gap-section @2xl:grid-cols-[minmax(0,1fr)_19.5rem] @2xl:gap-4">
        <section aria-label="今日习惯" className="min-w-0">
          <div className="flex items-baseline justify-between gap-3 pb-2">
            <h2 className="shrink-0 text-sm font-semibold">今日习惯</h2>
            <span className="text-xs text-muted-foreground">按自己的节奏，积累每一次行动</span>
          </div>
          <ListStates
            query={{ ...list, data: habits }}
            failed="习惯加载失败"
            offline="联网后打开过一次，断网也能查看"
            empty={
              <EmptyState
                icon={VelmorineHabit}
                title="还没有习惯，创建第一个习惯开始坚持吧"
                action={
                  <Button onClick={() => onEdit('new')}>
                    <Plus className="size-4" aria-hidden />
                    新建习惯
                  </Button>
                }
              />
            }
          >
            {(shown) => (
              <Surface as="ul" className="overflow-hidden rounded-card">
                {shown.map((habit) => (
                  <HabitListItem
                    key={habit.id}
                    habit={habit}
                    isWanted={habit.id === wantedId}
                    isTicking={habit.id === tickingId}
                    isLocked={isLocked}
                    onToggle={() => void toggle(habit.id, today, habit.todayChecked)}
                    onOpen={() => onEdit(habit)}
                  />
                ))}
              </Surface>
            )}
          </ListStates>
        </section>
        <HabitCalendar page={page} />
      </div>
      {edited && <HabitEditorSheet habit={edited === 'new' ? undefined : edited} onClose={() => onEdit(undefined)} />}
    </div>
  )
}
