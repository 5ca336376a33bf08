/*
 * Lists the habits of a reminder, each with a check-in button or its present state. The outer
 * component only sets the `key`; CheckInsOfDay takes its data from useHabitCheckIns, which merges
 * the reminder's habits with the loaded ones, and passes each tap back to `checkIn`.
 */
import { Check } from 'lucide-react'
import { CardLink } from '@/chat/cards/CardParts'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { Button } from '@/ui/form/Button'
import { VelmorineHabit } from '@/ui/icons/brandIcons'
import { useHabitCheckIns, type ReminderHabit } from './useHabitCheckIns'

interface HabitCheckInListProps {
  habits: readonly ReminderHabit[]
  /** When the reminder was sent. Its habits can be checked in for 24 hours. */
  createdAt?: string
}

/** A new day changes the `key`, so the list starts again: yesterday's check-ins don't count today. */
export const HabitCheckInList = (reminder: HabitCheckInListProps) => <CheckInsOfDay key={useToday()} {...reminder} />

function CheckInsOfDay({ habits: reminded, createdAt }: HabitCheckInListProps) {
  // `isFresh` is worked out from `createdAt` at each render. For a reminder sent 25 hours ago it
  // is false, and `checkIn` would return without a request.
  const { habits, isFresh, checked, checkingId, checkIn } = useHabitCheckIns(reminded, createdAt)
  if (!habits.length) return null
  // An old reminder shows just the names and a link to the records, because today's check-ins say
  // nothing about its day. In a fresh one, `isDeleted` is tested first, so a deleted habit never
  // gets a button. Only the button of the running check-in is disabled; the hook ignores taps on
  // other habits meanwhile and doesn't queue them.
  return (
    <div data-cmp="HabitReminderActions" className="grid grid-cols-1 gap-1">
      <ul className="-mb-1">
        {habits.map(({ id, name, icon, isDeleted }) => (
          <li key={id} className="flex min-h-touch items-center gap-2">
            <span aria-hidden className="grid w-6 shrink-0 place-items-center text-base">
              {icon || <VelmorineHabit size={20} />}
            </span>
            <span className="min-w-0 flex-1 truncate">{name}</span>
            {isFresh &&
              (isDeleted ? (
                <span className="pr-1 text-xs text-muted-foreground">已删除</span>
              ) : checked.has(id) ? (
                <span className="flex items-center gap-1 pr-1 text-xs text-muted-foreground">
                  <Check size={14} className="text-primary" aria-hidden />
                  已打卡
                </span>
              ) : (
                <Button
                  variant="secondary"
                  size="sm"
                  disabled={checkingId === id}
                  aria-label={`${name}：打卡`}
                  onClick={() => void checkIn(id)}
                >
                  {checkingId === id ? '打卡中...' : '打卡'}
                </Button>
              ))}
          </li>
        ))}
      </ul>
      {!isFresh && <CardLink onClick={() => appRouter.push(actionSegmentHref('habits'))}>查看打卡记录</CardLink>}
    </div>
  )
}
