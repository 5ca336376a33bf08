/*
 * Shows goals as a row of small buttons, each of which opens its goal in a pane or on its own
 * page.
 */
import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import type { NoticeGoal } from './noticeDetails'

export function NoticeGoals({ goals }: { goals: readonly NoticeGoal[] }) {
  // `open` gets both targets, the entity for the pane and the URL for the route, so they must name
  // the same goal. The id is encoded because it becomes a query value.
  const { open } = useOpenInPaneOrRoute()
  return (
    <p className="flex flex-wrap gap-1.5">
      {goals.map(({ id, title }) => (
        <button
          key={id}
          type="button"
          onClick={() =>
            open(
              { kind: 'entity', entity: 'goal', id, title: title || '目标' },
              `/goal-detail?id=${encodeURIComponent(id)}`,
            )
          }
          className="flex min-w-0 items-center gap-1.5 rounded-full bg-fill px-2.5 py-1 text-xs hover:bg-fill-hover"
        >
          <VelmorineGoal size={16} className="shrink-0" aria-hidden />
          <span className="truncate">{title || '目标'}</span>
        </button>
      ))}
    </p>
  )
}
