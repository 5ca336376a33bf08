import { Check } from 'lucide-react'
import { weekdayOf } from '@/core/text/calendarDays'
import { formatMonthDay } from '@/core/text/dateTexts'
import { ProgressBar } from '@/ui/page/ProgressBar'

interface HabitTodaySummaryProps {
  today: string
  done: number
  total: number
}

/** Today's progress as text and as a ring. */
export function HabitTodaySummary({ today, done, total }: HabitTodaySummaryProps) {
  const share = total ? Math.round((done / total) * 100) : 0
  const isWhole = total > 0 && done === total
  return (
    <section className="flex items-center gap-4 pt-3 pb-6">
      <div className="min-w-0 grow">
        <p className="text-xs text-muted-foreground tabular-nums">
          {formatMonthDay(today)}星期{weekdayOf(today)}
        </p>
        <h2 className="my-0.5 text-xl font-semibold">{isWhole ? '今天的坚持，已记下' : '让小习惯，慢慢发生'}</h2>
        <p className="text-sm text-muted-foreground tabular-nums">
          {total ? `今天已打卡 ${done} 个，共 ${total} 个习惯` : '从一件想坚持的小事开始。'}
        </p>
        <ProgressBar value={share} ariaLabel="今日打卡进度" className="mt-3 md:max-w-80" />
      </div>
      <div className="relative grid size-16 shrink-0 place-items-center text-sm font-semibold tabular-nums">
        <svg
          viewBox="0 0 64 64"
          aria-hidden
          className="absolute inset-0 size-full -rotate-90 fill-none"
          strokeWidth="5"
        >
          <circle cx="32" cy="32" r="28" className="stroke-fill-hover" />
          {share > 0 && (
            <circle
              cx="32"
              cy="32"
              r="28"
              pathLength="100"
              strokeDasharray={`${share} 100`}
              strokeLinecap="round"
              className="stroke-primary"
            />
          )}
        </svg>
        {isWhole ? <Check className="size-5 text-primary" aria-label="全部完成" /> : `${share}%`}
      </div>
    </section>
  )
}
