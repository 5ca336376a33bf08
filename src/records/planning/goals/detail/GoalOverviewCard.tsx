import { CalendarPlus, Clock, Target } from 'lucide-react'
import type { ReactNode } from 'react'
import { useToday } from '@/core/activity/useToday'
import { isMobileUserAgent, isNativeApp } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { dayOf, goalProgress, updatedText } from '../data/goalNumbers'
import { useDeadlineExport } from './calendar/useDeadlineExport'
import { GoalText } from './GoalText'
import type { OpenGoal } from './useGoalDetailScreen'

/** A goal's title, description and dates, with the progress of the goal and of its time. */
export function GoalOverviewCard({ screen, menu }: { screen: OpenGoal; menu?: ReactNode }) {
  const today = useToday()
  const { goal, editor, isEditing } = screen
  const { daysLeft = 0, totalDays = 0, timeProgress = 0 } = screen.time ?? {}
  const { isExporting, exportDeadline } = useDeadlineExport()
  const createdDay = goal.createdDate && dayOf(goal.createdDate)
  const targetDay = goal.targetDate ? dayOf(goal.targetDate) : ''
  return (
    <section aria-label="目标" className="grid gap-3 pt-3 pb-4 tablet:pt-6 tablet:pb-5">
      <div className="flex items-start gap-2.5">
        <Target size={20} aria-hidden className="mt-1 shrink-0 text-primary" />
        <h2 className="flex min-w-0 grow text-xl font-semibold">
          <GoalText screen={screen} field="title" label="标题" />
        </h2>
        {menu}
      </div>
      {(goal.description || isEditing) && (
        <div className="font-serif text-base leading-reading">
          <GoalText screen={screen} field="description" label="描述" isMultiline />
        </div>
      )}
      <div className="flex min-h-touch flex-wrap items-center gap-x-5 gap-y-2 text-sm tabular-nums pointer-fine:min-h-8">
        {createdDay && (
          <span>
            <span className="mr-2 text-muted-foreground">开始</span>
            {createdDay}
          </span>
        )}
        {(targetDay || isEditing) && (
          <span className="flex items-center">
            <span className="mr-2 text-muted-foreground">结束</span>
            {isEditing ? (
              <DatePickerField
                value={targetDay}
                minDate={createdDay}
                title="选择目标截止日期"
                ariaLabel="目标截止日期"
                onChange={(date) => void editor.choose('targetDate', date)}
                className="w-auto"
              />
            ) : (
              targetDay
            )}
          </span>
        )}
        {targetDay && (isMobileUserAgent() || isNativeApp()) && (
          <Button
            variant="ghost"
            size="sm"
            busy={isExporting}
            title="将截止日期同步到手机日历"
            onClick={() => void exportDeadline(goal, targetDay)}
            className="-mr-3 ml-auto font-normal text-muted-foreground"
          >
            {!isExporting && <CalendarPlus size={18} aria-hidden />}
            {isExporting ? '同步中...' : '同步日历'}
          </Button>
        )}
      </div>
      <div className="grid grid-cols-2 gap-5">
        <Progress label="目标进度" value={goalProgress(goal)} />
        <Progress label="时间进度" value={timeProgress} barClassName="[&>div]:bg-muted-foreground" />
      </div>
      <p className="flex items-center justify-between gap-3 text-xs text-muted-foreground tabular-nums">
        <span className="flex items-center gap-1.5">
          <Clock size={16} aria-hidden />
          {daysLeft}天剩余 / {totalDays}天
        </span>
        <span>{updatedText(goal.lastUpdate, today)}更新</span>
      </p>
    </section>
  )
}

const Progress = ({ label, value, barClassName }: { label: string; value: number; barClassName?: string }) => (
  <div className="grid gap-2 text-xs text-muted-foreground">
    <p aria-hidden className="flex justify-between">
      {label}
      <b className="font-semibold text-foreground tabular-nums">{value}%</b>
    </p>
    <ProgressBar value={value} ariaLabel={label} className={barClassName} />
  </div>
)
