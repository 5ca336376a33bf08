import { formatClockTime } from '@/core/text/dateTexts'
import { localDateTimeIso } from '../data/dayRange'
import type { RecordSelection, WorkspaceViewData } from '../data/viewData'
import { BabyCareTimer } from './BabyCareTimer'
import { CareDayFilter } from './CareDayFilter'
import { CareTodayOverview } from './CareTodayOverview'
import { RecordTimeline } from './RecordTimeline'
import { useDayQuery } from './useDayQuery'

interface BabyDayViewProps {
  data: WorkspaceViewData
  /** The id of the user whose timer is stored. */
  account?: string
  onEdit: (selection: RecordSelection) => void
}

/** A day of baby care: totals, buttons for new records, a timer and a timeline. */
export function BabyDayView({ data, account, onEdit }: BabyDayViewProps) {
  const shown = useDayQuery(data)
  const baby = shown.baby ? { baby: shown.baby } : undefined
  return (
    <section aria-label="育儿日览" className="grid grid-cols-1 gap-5">
      <CareDayFilter shown={shown} />
      <CareTodayOverview
        summary={shown.summary}
        weekly={shown.weekly}
        datasets={data.datasets}
        onLog={(datasetId) => {
          const now = formatClockTime(new Date())
          onEdit({ datasetId, initialValues: { occurred_at: localDateTimeIso(shown.day, now), ...baby } })
        }}
      />
      <BabyCareTimer
        scope={data.samples ? undefined : account}
        available={data.datasets.map(({ id }) => id)}
        onFinish={(selection) => onEdit({ ...selection, initialValues: { ...selection.initialValues, ...baby } })}
      />
      <RecordTimeline title="照护时间线" data={data} onEdit={(selection) => onEdit(selection)} {...shown.timeline} />
    </section>
  )
}
