import { addDays } from '@/core/text/calendarDays'
import { formatMonthDay } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { HabitIcon } from '../HabitIcon'
import type { HabitPage } from './useHabitPage'

const MAKEUP_DAYS = 7

interface HabitDaySheetProps {
  day: string | undefined
  page: HabitPage
  onClose: () => void
}

/** The check-ins of one day. A missed check-in can be added within a week. */
export function HabitDaySheet({ day = '', page, onClose }: HabitDaySheetProps) {
  const { habits = [], records, today, toggle, tickingId, isLocked } = page
  const canAdd = day >= addDays(today, -MAKEUP_DAYS)
  return (
    <BottomSheet
      open={day !== ''}
      onClose={onClose}
      ariaLabel="打卡明细"
      title={`${formatMonthDay(day)}${day < today ? ' · 历史记录' : ''}`}
      subtitle={canAdd ? '点击打卡，也可以取消已有记录。' : '仅支持补最近 7 天；已有记录可取消。'}
      className="max-desktop:max-h-[70dvh]"
    >
      {habits.length ? (
        <ul>
          {habits.map(({ id, name, icon }) => {
            const isTicked = records.some((record) => record.habitId === id && record.date === day)
            return (
              <li key={id} className="flex items-center gap-3 border-t border-border py-2.5 first:border-0">
                <HabitIcon icon={icon} />
                <span className="min-w-0 grow truncate">{name}</span>
                <Button
                  size="sm"
                  variant={isTicked ? 'secondary' : 'outline'}
                  aria-label={`${isTicked ? '取消打卡' : '打卡'}：${name}`}
                  busy={tickingId === id}
                  disabled={isLocked || (!isTicked && !canAdd)}
                  onClick={() => void toggle(id, day, isTicked)}
                  className={cn('min-w-21', isTicked && 'bg-primary-soft hover:bg-primary-soft')}
                >
                  {isTicked ? '取消打卡' : '打卡'}
                </Button>
              </li>
            )
          })}
        </ul>
      ) : (
        <p className="py-8 text-center text-sm text-muted-foreground">暂无习惯，先新建一个吧</p>
      )}
    </BottomSheet>
  )
}
