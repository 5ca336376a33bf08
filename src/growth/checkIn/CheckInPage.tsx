import { CalendarCheck, CircleCheck } from 'lucide-react'
import { toast } from 'sonner'
import { useToday } from '@/core/activity/useToday'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { dayOfMonth, weekdayOf, weekOf } from '@/core/text/calendarDays'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { CheckInStatus } from '@/services/CheckInApi'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { Spinner } from '@/ui/page/Spinner'
import { CHECK_IN_QUERY, checkedDays, checkInToday, formatBytes, markCheckedLocally } from './checkIn'

const REWARDS = [
  ['每日签到', '+50MB存储，+100积分'],
  ['连续7天', '额外+500MB存储，+1000积分'],
  ['连续30天', '额外+2GB存储，+5000积分'],
]

export function CheckInPage() {
  const { data: status, error, isInitialLoading, refresh } = useLocalFirstQuery(CHECK_IN_QUERY)
  const isOnline = useOnlineStatus()
  return (
    <SettingsFrame title="每日签到" className="gap-stack">
      {isInitialLoading ? (
        <div className="m-auto">
          <Spinner />
        </div>
      ) : !status && isOnline ? (
        <ContentUnavailable failed="签到记录加载失败" failure={error} onRetry={() => void refresh({ force: true })} />
      ) : (
        <CheckInCards status={status} />
      )}
    </SettingsFrame>
  )
}

function CheckInCards({ status }: { status: CheckInStatus | undefined }) {
  const today = useToday()
  const done = checkedDays(status)
  const week = weekOf(today)
  const count = week.filter((day) => done.has(day)).length
  return (
    <>
      <Card className="flex items-center gap-4 p-5 md:gap-10 md:p-6">
        <div className="min-w-0 grow">
          <div className="flex flex-wrap items-center gap-x-2">
            <h2 className="text-lg font-semibold">每日签到</h2>
            <span className="rounded-full bg-fill px-2 py-0.5 text-2xs">打卡</span>
          </div>
          <p className="mt-0.5 text-muted-foreground">每天签到领取存储空间与积分</p>
          {status ? (
            <>
              <p className="mt-4.5 flex justify-between text-xs tabular-nums">
                <span>本周进度</span>
                <span>{count}/7</span>
              </p>
              <ProgressBar value={(count / 7) * 100} ariaLabel="本周进度" className="mt-1.5 mb-2.5" />
              <p className="text-xs text-muted-foreground tabular-nums">
                已打卡 {status.totalCheckIns} 次 · 连续 {status.currentStreak} 天
              </p>
            </>
          ) : (
            <p className="mt-4.5 text-xs text-muted-foreground">联网后显示签到记录</p>
          )}
        </div>
        {done.has(today) ? (
          <p role="status" className="grid shrink-0 justify-items-center gap-1.5 text-xs">
            <CircleCheck className="size-8 fill-primary text-card" aria-hidden />
            今日已打卡
          </p>
        ) : (
          <CheckInButton status={status} />
        )}
      </Card>
      <Card className="p-5 md:p-6">
        <h2 className="text-base font-semibold">本周签到</h2>
        <ol className="-mx-1.5 mt-3 mb-5 grid grid-cols-7 gap-x-1 md:mx-0">
          {week.map((day) => (
            <WeekDay key={day} day={day} isDone={done.has(day)} isToday={day === today} />
          ))}
        </ol>
        <h2 className="border-t pt-4 text-base font-semibold">签到奖励</h2>
        <dl>
          {REWARDS.map(([label, value]) => (
            <div key={label} className="flex justify-between gap-4 pt-3">
              <dt className="shrink-0 text-muted-foreground">{label}</dt>
              <dd className="text-right">{value}</dd>
            </div>
          ))}
        </dl>
      </Card>
    </>
  )
}

function CheckInButton({ status }: { status: CheckInStatus | undefined }) {
  const { isBusy, run } = useBusy()
  const checkIn = async () => {
    const pressedAt = new Date()
    const result = await checkInToday()
    // Marks the day at once: otherwise the button would be enabled again until the status is reloaded. Uses the time of
    // the click, because the day may have ended since.
    await markCheckedLocally(status, pressedAt)
    if (result === 'queued') {
      toast.success('已记录今日打卡', { description: '当前离线，联网后会自动同步；连续天数以服务端记录为准' })
      return
    }
    const { rewards, isStreak7, isStreak30 } = result
    const description = `获得 ${formatBytes(rewards.storage)} 存储空间，${rewards.credits} 积分`
    toast.success('签到成功！', { description })
    if (isStreak7) toast.info('连续签到7天！', { description: '额外获得 500MB 存储空间，1000 积分' })
    if (isStreak30) toast.info('连续签到30天！', { description: '额外获得 2GB 存储空间，5000 积分' })
  }
  return (
    <Button busy={isBusy} className="min-w-22" onClick={() => void run(checkIn, '签到失败')}>
      {!isBusy && <CalendarCheck className="size-4" aria-hidden />}
      {isBusy ? '打卡中...' : '打卡'}
    </Button>
  )
}

interface WeekDayProps {
  day: string
  isDone: boolean
  isToday: boolean
}

const WeekDay = ({ day, isDone, isToday }: WeekDayProps) => (
  <li
    aria-current={isToday ? 'date' : undefined}
    className={cn('grid justify-items-center gap-1.5 text-2xs', !isToday && 'text-muted-foreground')}
  >
    <span
      className={cn(
        'grid aspect-square w-full max-w-9 place-items-center rounded-full text-sm tabular-nums',
        isDone ? 'bg-primary font-semibold text-primary-foreground' : 'bg-fill',
        isToday && 'shadow-[0_0_0_2px_var(--card),0_0_0_3.5px_var(--primary)]',
      )}
    >
      {dayOfMonth(day)}
      {isDone && <span className="sr-only">已签到</span>}
    </span>
    {weekdayOf(day)}
  </li>
)
