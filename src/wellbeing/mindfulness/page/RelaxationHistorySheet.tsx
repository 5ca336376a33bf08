/*
 * Lists past relaxation sessions in a bottom sheet, including those that have not reached the
 * server yet. Sent sessions come from the history query of the page and unsent ones from the
 * outbox. The merged list replaces the query's data, so `ListStates` judges both together when it
 * chooses between list, empty text and failure.
 */
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { useUnsentRecords, withUnsent } from '@/localdata/outbox/useUnsentRecords'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { MindfulnessExercise, NewRelaxationSession, RelaxationSession } from '../MindfulnessApi'
import { PRACTICE_ENTITY } from '../recordPractice'

interface RelaxationHistorySheetProps {
  open: boolean
  onClose: () => void
  history: LocalFirstQueryState<RelaxationSession[]>
  exercises: readonly MindfulnessExercise[]
}

export function RelaxationHistorySheet({ open, onClose, history, exercises }: RelaxationHistorySheetProps) {
  const unsent = useUnsentRecords<NewRelaxationSession>(PRACTICE_ENTITY)
  // Unsent sessions have no server id yet. Their `clientId` takes its place, because the rows
  // below need an id as their React key.
  const data = withUnsent(
    history.data,
    unsent.map((session) => ({ ...session, id: session.clientId })),
  )
  // The catalog may not contain the exercise of an old session, or may not be loaded. Such a row
  // shows a general icon and the bare exercise id instead of a title.
  const known = new Map(exercises.map((exercise) => [exercise.id, exercise]))
  return (
    <BottomSheet open={open} onClose={onClose} title="放松历史">
      <ListStates
        query={{ ...history, data }}
        failed="放松历史加载失败"
        empty={
          <p className="py-8 text-center text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
            还没有放松记录，完成一次冥想或呼吸练习后再来看看吧
          </p>
        }
      >
        {(sessions) => (
          <ul>
            {sessions.map(({ id, exerciseId, endedAt, durationSeconds }) => (
              <li
                key={id}
                className="relative flex min-h-row items-center gap-3 py-2 before:absolute before:top-0 before:right-0 before:left-8 before:h-px before:bg-border first:before:hidden"
              >
                <span aria-hidden className="w-5 shrink-0 text-center">
                  {known.get(exerciseId)?.icon ?? '🧘'}
                </span>
                <span className="min-w-0 grow truncate">{known.get(exerciseId)?.title ?? exerciseId}</span>
                <span className="shrink-0 text-xs text-muted-foreground tabular-nums">
                  {formatMonthDayTime(endedAt)} · {Math.round(durationSeconds / 60)} 分钟
                </span>
              </li>
            ))}
          </ul>
        )}
      </ListStates>
    </BottomSheet>
  )
}
