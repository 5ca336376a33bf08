import { formatDurationClock } from '@/core/text/dateTexts'
import type { WorkoutSessionEntry } from '@/services/WorkoutApi'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { StatusBadge } from '@/ui/page/StatusBadge'

export const WorkoutHistoryList = ({ sessions }: { sessions: readonly WorkoutSessionEntry[] }) => (
  <ListGroup>
    {sessions.map(({ id, plan, completed, date, completedSteps, totalSteps, actualSeconds }) => (
      <ListRow
        key={id}
        title={
          <span className="flex items-center gap-2">
            <span className="truncate">{plan?.title || '训练课程'}</span>
            {completed && <StatusBadge tone="good">已完成</StatusBadge>}
          </span>
        }
        description={
          <span className="tabular-nums">
            {date} · {completedSteps}/{totalSteps} 个动作 · {formatDurationClock(actualSeconds)}
          </span>
        }
      />
    ))}
  </ListGroup>
)
