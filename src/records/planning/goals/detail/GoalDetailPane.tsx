import { useEffect } from 'react'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { usePaneTitle } from '@/shell/pane/usePaneTitle'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import { RecordStates } from '@/ui/page/RecordStates'
import { goalDetailHref } from '../data/useOpenGoal'
import { GoalActionMenu } from './GoalActionMenu'
import { GoalDetailContent } from './GoalDetailContent'
import { GoalDetailSkeleton } from './GoalDetailSkeleton'
import { useGoalDetailScreen } from './useGoalDetailScreen'

const closePane = () => useDetailPaneStore.getState().pop()

/** A goal in the detail pane. */
export function GoalDetailPane({ id }: { id: string }) {
  const screen = useGoalDetailScreen(id)
  const { query } = screen
  const isOnView = useIsOnView()
  usePaneTitle(id, query.data?.title)
  const isDeleted = !!query.data?.deletedAt
  useEffect(() => {
    if (isDeleted) closePane()
  }, [isDeleted])
  return (
    <RecordStates
      query={query}
      loading={<GoalDetailSkeleton label="正在加载目标…" />}
      failed="目标加载失败"
      icon={VelmorineGoal}
      gone="这个目标不存在或加载失败"
      exit={{ label: '打开完整页面', onPress: () => appRouter.push(goalDetailHref(id)), whileLoading: true }}
    >
      {(shown) => (
        <GoalDetailContent
          screen={{ ...screen, goal: shown }}
          menu={
            <GoalActionMenu screen={{ ...screen, goal: shown }} onDeleted={() => isOnView.current && closePane()} />
          }
        />
      )}
    </RecordStates>
  )
}
