/*
 * Sums up the chosen period in four tiles and two charts, for steps and heart rate. It has no
 * state: everything is derived from the overview on each render. The number of days decides the
 * layout, as more than 16 days make both charts take the full width, narrow the gaps between the
 * bars and thin out the dates. The bars are plain elements sized in percent, while the heart rate
 * is an SVG line whose points are computed elsewhere.
 */
import { Activity, Footprints, HeartPulse, Moon, type LucideIcon } from 'lucide-react'
import type { HealthOverview } from '@/services/HealthApi'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { dayLabel, distanceText, minutesText } from './healthTexts'
import { BOX, heartRateLine } from './heartRateLine'

export function HealthSummary({ overview }: { overview: HealthOverview }) {
  const { stats, sleepSessions, days, heartRateSamples } = overview
  // A tile without a hint leaves out its last line. A resting heart rate of 0 or none at all shows
  // `--`, since "0 bpm" would look like a measurement.
  const facts: [Icon: LucideIcon, label: string, value: string, hint?: string][] = [
    [Footprints, '日均步数', stats.avgSteps.toLocaleString(), `共 ${stats.totalSteps.toLocaleString()} 步`],
    [Moon, '日均睡眠', minutesText(stats.avgSleepMinutes), `${sleepSessions.length} 条睡眠记录`],
    [HeartPulse, '平均静息心率', stats.avgRestingHeartRate ? `${stats.avgRestingHeartRate} bpm` : '--'],
    [Activity, '运动', `${stats.workoutCount} 次`, distanceText(stats.workoutDistanceMeters)],
  ]
  // Because the pattern is a capturing group, `split` keeps the numbers, and they land at the odd
  // positions. "72 bpm" becomes an empty part, "72" and " bpm", so only "72" is shown large. A
  // text without digits, such as `--`, is a single part at position 0 and is shown small.
  return (
    <section className="grid grid-cols-2 gap-stack">
      {facts.map(([Icon, label, value, hint]) => (
        <Surface key={label} className="grid content-start gap-1 rounded-card px-4 py-3.5 text-xs tabular-nums">
          <h2 className="flex items-center gap-1.5 text-muted-foreground">
            <Icon size={16} aria-hidden />
            {label}
          </h2>
          <p className="text-xl font-semibold">
            {/* Splits the value into numbers and units, to show the units smaller. */}
            {value.split(/([\d,.]+)/).map((part, at) =>
              at % 2 ? (
                part
              ) : (
                <small key={`${at} ${part}`} className="text-sm font-normal">
                  {part}
                </small>
              ),
            )}
          </p>
          {hint && <p className="text-muted-foreground">{hint}</p>}
        </Surface>
      ))}
      <StepsChart days={days} />
      <HeartRateChart samples={heartRateSamples} isWide={isLong(days)} />
    </section>
  )
}

/** Both charts share a row on wide screens, except in the 30-day view, whose dates need the full width. */
const chartClass = (isWide: boolean) =>
  cn('col-span-2 flex flex-col rounded-card p-4 text-sm', !isWide && 'md:col-span-1')

/**
 * Uses the same limit as `labelClass`, so the narrow gaps and the thinned-out dates begin at the
 * same number of days.
 */
const isLong = (days: HealthOverview['days']) => days.length > 16

/** Hides dates that would overlap. In the 30-day view, phones show every fifth date, and wide screens a few more. */
function labelClass(at: number, count: number): string {
  if (count <= 10) return ''
  // Hidden dates stay in the layout, because each one fills a grid column. Removing them would
  // shift the others away from their bars.
  if (count <= 16) return at % 2 ? 'max-md:invisible' : ''
  if (at % 5 === 0) return ''
  // With 30 days, positions 0, 5, 10 and so on are handled above. Wide screens add those ending in
  // 2 or 8, which gives 0, 2, 5, 8, 10, 12 and so on, at most three apart.
  return at % 10 === 2 || at % 10 === 8 ? 'max-md:invisible' : 'invisible'
}

function StepsChart({ days }: { days: HealthOverview['days'] }) {
  // The 1 prevents a division by zero when no steps were taken, and gives a finite number when
  // there are no days.
  const most = Math.max(1, ...days.map(({ steps }) => steps))
  // The height in percent of the best day, with at least 4 so that a day with few steps remains
  // visible. If the best day has 10,000 steps, 5,000 give 50, 100 give 4 instead of 1, and 0 gives
  // no bar.
  const heightOf = (steps: number) => (steps ? Math.max(4, (steps / most) * 100) : 0)
  // Used for both the bars and the dates, which keeps them aligned. The minimum of 0 stops a wide
  // date from stretching its column.
  const columns = { gridTemplateColumns: `repeat(${days.length}, minmax(0, 1fr))` }
  const gap = isLong(days) ? 'gap-[3px]' : 'gap-3'
  return (
    <Surface className={chartClass(isLong(days))}>
      <h2 className="font-semibold">步数趋势</h2>
      <div className={cn('mt-4 grid h-28 items-end', gap)} style={columns}>
        {days.map(({ date, steps }, at) => (
          <i
            key={date}
            title={`${date}：${steps} 步`}
            className={cn('rounded-t-[.25rem]', at === days.length - 1 ? 'bg-primary' : 'bg-heat-2')}
            style={{ height: `${heightOf(steps)}%` }}
          />
        ))}
      </div>
      <div
        className={cn('grid border-t border-border pt-1.5 text-2xs text-muted-foreground tabular-nums', gap)}
        style={columns}
      >
        {days.map(({ date }, at) => (
          // In the 30-day view a date is wider than its bar. It is centred below the bar and may extend beyond it.
          <span
            key={date}
            className={cn('flex justify-center whitespace-nowrap last:text-foreground', labelClass(at, days.length))}
          >
            <span className="shrink-0">{dayLabel(date)}</span>
          </span>
        ))}
      </div>
    </Surface>
  )
}

function HeartRateChart({ samples, isWide }: { samples: HealthOverview['heartRateSamples']; isWide: boolean }) {
  // Without a line the chart shows a text instead, and the range in the heading is left out.
  const line = heartRateLine(samples)
  // The drawing is stretched to the size of the card without keeping its proportions. The
  // non-scaling stroke keeps the line equally thick in all directions despite that.
  return (
    <Surface className={chartClass(isWide)}>
      <h2 className="flex items-baseline justify-between gap-4 font-semibold">
        心率明细
        {line && (
          <small className="text-xs font-normal text-muted-foreground tabular-nums">
            {line.least}–{line.most} bpm · 按时间聚合
          </small>
        )}
      </h2>
      {line ? (
        <svg
          role="img"
          aria-label="心率曲线"
          viewBox={`0 0 ${BOX.width} ${BOX.height}`}
          preserveAspectRatio="none"
          className="my-auto block h-20 w-full overflow-visible fill-none stroke-primary pt-3 md:pt-0"
        >
          <polyline
            points={line.points.join(' ')}
            strokeWidth="2"
            strokeLinejoin="round"
            strokeLinecap="round"
            vectorEffect="non-scaling-stroke"
          />
        </svg>
      ) : (
        <p className="my-auto py-6 text-center text-muted-foreground">暂无心率数据</p>
      )}
    </Surface>
  )
}
