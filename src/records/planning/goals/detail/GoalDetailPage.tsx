import { useEffect, useState } from 'react'
import { useSearchParams } from 'wouter'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { RecordFrame } from '@/ui/page/RecordFrame'
import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import { GoalActionMenu } from './GoalActionMenu'
import { FloatingGoalChatButton, GoalChatButton } from './GoalChatButton'
import { GoalDetailContent } from './GoalDetailContent'
import { GoalDetailSkeleton } from './GoalDetailSkeleton'
import { useGoalDetailScreen } from './useGoalDetailScreen'

const LIST = actionSegmentHref('goals')
const goBack = () => navigateBack(appRouter, { fallback: LIST })
const leaveForList = () => appRouter.replace(LIST)

/** One goal on a page of its own. */
export function GoalDetailPage() {
  const [query] = useSearchParams()
  const id = query.get('id') || undefined
  return <GoalPage key={id} id={id} />
}

function GoalPage({ id }: { id: string | undefined }) {
  const screen = useGoalDetailScreen(id)
  const { goal, query } = screen
  // The floating buttons would cover the send button of the notes' composer, so they are hidden while it is at the
  // lower edge of the window.
  const [isComposerAtEdge, setComposerAtEdge] = useState(false)
  const isDeleted = !!goal?.deletedAt
  useEffect(() => {
    if (isDeleted) leaveForList()
  }, [isDeleted])
  const isPhone = useIsMobile()
  const isOnView = useIsOnView()
  const menu = goal && (
    <>
      {!isPhone && <GoalChatButton goalId={goal.id} />}
      <GoalActionMenu screen={{ ...screen, goal }} onDeleted={() => isOnView.current && leaveForList()} />
    </>
  )
  return (
    <RecordFrame
      title="目标详情"
      onBack={goBack}
      actions={menu}
      query={query}
      loading={<GoalDetailSkeleton />}
      failed="目标加载失败"
      offline={
        id ? { title: '当前离线，这个目标还没有缓存', description: '联网后打开过一次，断网也能查看' } : undefined
      }
      icon={VelmorineGoal}
      gone="目标不存在"
    >
      {(shown) => (
        <>
          <GoalDetailContent screen={{ ...screen, goal: shown }} onComposerAtEdge={setComposerAtEdge} />
          {!isComposerAtEdge && (
            <>
              <ScrollJumpButtons />
              {isPhone && <FloatingGoalChatButton goalId={shown.id} />}
            </>
          )}
        </>
      )}
    </RecordFrame>
  )
}
