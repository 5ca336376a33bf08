import { useEffect } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { Button } from '@/ui/form/Button'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { goalDetailHref } from '../data/useOpenGoal'
import { GoalActionMenu } from './GoalActionMenu'
import { GoalDetailContent } from './GoalDetailContent'
import { GoalDetailSkeleton } from './GoalDetailSkeleton'
import { useGoalDetailScreen } from './useGoalDetailScreen'

const closePane = () => useDetailPaneStore.getState().pop()

/** One goal beside the page. */
export function GoalDetailPane({ id }: { id: string }) {
  const screen = useGoalDetailScreen(id)
  const { goal, isLoading } = screen
  const isDeleted = !!goal?.deletedAt
  useEffect(() => {
    if (isDeleted) closePane()
  }, [isDeleted])
  if (goal)
    return (
      <GoalDetailContent
        screen={{ ...screen, goal }}
        menu={<GoalActionMenu screen={{ ...screen, goal }} onDeleted={closePane} />}
      />
    )
  if (isLoading) return <GoalDetailSkeleton label="正在加载目标…" />
  return (
    <EmptyState
      icon={VelmorineGoal}
      title="这个目标不存在或加载失败"
      action={
        <Button variant="secondary" onClick={() => appRouter.push(goalDetailHref(id))}>
          打开完整页面
        </Button>
      }
    />
  )
}
