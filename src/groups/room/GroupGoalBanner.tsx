import { Link } from 'wouter'
import type { GroupRecord } from '@/services/GroupsApi'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import { PageContainer } from '@/ui/page/PageContainer'

/**
 * The goal that the group works on. All members see this summary, but only the group's owner can open the goal itself.
 */
export function GroupGoalBanner({ group }: { group: GroupRecord }) {
  const { goalSnapshot: goal, goalId, myRole } = group
  if (!goal) return null
  const { title, keyResults = [], targetDate } = goal
  const content = (
    <PageContainer maxWidth="desktop" className="flex min-h-touch items-center gap-3 pt-2 pb-2.5">
      <VelmorineGoal size={24} className="shrink-0" />
      <span className="min-w-0 grow">
        <span className="block text-xs text-muted-foreground">一起推进的目标</span>
        <b className="block truncate text-sm font-semibold">{title}</b>
      </span>
      <span className="shrink-0 text-right text-xs text-muted-foreground tabular-nums">
        <span className="block">
          关键成果 {keyResults.filter(({ completed }) => completed).length}/{keyResults.length}
        </span>
        {targetDate && <span className="block">截止 {targetDate}</span>}
      </span>
    </PageContainer>
  )
  const className = 'block shrink-0 border-b border-border'
  if (myRole !== 'owner' || !goalId || goal.deleted) return <div className={className}>{content}</div>
  return (
    <Link href={`/goal-detail?id=${encodeURIComponent(goalId)}`} className={`${className} hover:bg-fill`}>
      {content}
    </Link>
  )
}
