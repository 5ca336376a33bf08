/*
 * Lists recent nights of sleep and the workouts, and opens a dialog with the track map when a
 * workout is tapped. The data comes in as props; the only state is the workout that is open. The
 * sleep group is left out when it is empty, whereas the workout group stays and says that there
 * are no records.
 */
import { useState } from 'react'
import { formatClockTime } from '@/core/text/dateTexts'
import type { HealthOverview, HealthWorkout } from '@/services/HealthApi'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { dayLabel, distanceText, minutesText, paceText, workoutLabel } from './healthTexts'
import { WorkoutTrackMap } from './WorkoutTrackMap'

/**
 * The list takes this many sessions from the end and reverses them. Of ten sessions it shows the
 * tenth first and the fourth last, so they have to arrive oldest first for the latest nights to be
 * on top.
 */
const NIGHTS_SHOWN = 7

interface HealthRecordsProps {
  workouts: readonly HealthWorkout[]
  sleepSessions: HealthOverview['sleepSessions']
}

export function HealthRecords({ workouts, sleepSessions }: HealthRecordsProps) {
  // Holds the workout itself, and undefined means that the dialog is closed.
  const [opened, setOpened] = useState<HealthWorkout>()
  // The dialog's content exists only while a workout is open, as it reads its type and id. Rows
  // only ever open the dialog, so a change reported by the dialog itself can only mean closing,
  // and its argument is ignored.
  return (
    <>
      {sleepSessions.length > 0 && (
        <ListGroup heading="睡眠记录">
          {sleepSessions
            .slice(-NIGHTS_SHOWN)
            .reverse()
            .map(({ date, startTime, endTime, minutes }) => (
              <div
                key={startTime}
                className="relative flex min-h-11 items-center gap-3 px-4 py-2.5 text-sm tabular-nums before:absolute before:top-0 before:right-0 before:left-4 before:h-px before:bg-border first:before:hidden"
              >
                <span className="w-11">{dayLabel(date)}</span>
                <span className="grow text-muted-foreground">
                  {formatClockTime(startTime)} - {formatClockTime(endTime)}
                </span>
                {minutesText(minutes)}
              </div>
            ))}
        </ListGroup>
      )}
      <ListGroup heading="运动记录">
        {workouts.length === 0 && <p className="px-4 py-6 text-center text-sm text-muted-foreground">暂无运动记录</p>}
        {workouts.map((workout) => (
          <ListRow
            key={workout.id}
            title={workoutLabel(workout.type)}
            description={<span className="tabular-nums">{factsOf(workout)}</span>}
            value={<span className="tabular-nums">{workout.calories} kcal</span>}
            onClick={() => setOpened(workout)}
          />
        ))}
      </ListGroup>
      <Dialog open={!!opened} onOpenChange={() => setOpened(undefined)}>
        {opened && (
          <DialogContent aria-describedby={undefined}>
            <DialogHeader>
              <DialogTitle>{workoutLabel(opened.type)}</DialogTitle>
            </DialogHeader>
            <WorkoutTrackMap workoutId={opened.id} />
            {opened.hasTrack && (
              <p className="text-xs text-muted-foreground">轨迹坐标已从 WGS-84 转换为高德底图使用的 GCJ-02</p>
            )}
          </DialogContent>
        )}
      </Dialog>
    </>
  )
}

/**
 * Joins the facts of a workout into one line. A missing pace, or a pace of 0, is dropped by the
 * filter, so no stray separator remains. The duration is converted first: 1800 seconds are passed
 * on as 30 minutes.
 */
const factsOf = ({ startTime, durationSeconds, distanceMeters, avgPaceSeconds }: HealthWorkout): string =>
  [
    new Date(startTime).toLocaleDateString('zh-CN'),
    minutesText(durationSeconds / 60),
    distanceText(distanceMeters),
    avgPaceSeconds && paceText(avgPaceSeconds),
  ]
    .filter(Boolean)
    .join(' · ')
