import { MessageCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSearchParams } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { chatHref } from '@/core/navigation/chatLinks'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { useUnreadGreeting } from '@/services/notices/unreadGreetings'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { HEADER_ICON_BUTTON_CLASS } from '@/ui/page/HeaderIconButton'
import { RecordFrame } from '@/ui/page/RecordFrame'
import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import { GoalActionMenu } from './GoalActionMenu'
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
  // What floats would lie over the button that sends.
  const [isComposerAtEdge, setComposerAtEdge] = useState(false)
  const isDeleted = !!goal?.deletedAt
  useEffect(() => {
    if (isDeleted) leaveForList()
  }, [isDeleted])
  const isPhone = useIsMobile()
  const menu = goal && (
    <>
      {/* On wide windows the sections have buttons at their right end, where a round one would cover them. */}
      {!isPhone && <GoalChatButton goalId={goal.id} className={HEADER_ICON_BUTTON_CLASS} />}
      <GoalActionMenu screen={{ ...screen, goal }} onDeleted={leaveForList} />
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
              {isPhone && <GoalChatButton goalId={shown.id} className={FLOATING_CLASS} />}
            </>
          )}
        </>
      )}
    </RecordFrame>
  )
}

const FLOATING_CLASS =
  'ui-control ui-pressable fixed right-gutter bottom-[calc(var(--safe-area-bottom)+0.75rem)] z-float grid size-13 place-items-center rounded-full border border-border bg-popover text-primary shadow-raised [&_svg]:size-6'

function GoalChatButton({ goalId, className }: { goalId: string; className: string }) {
  const { hasUnread, markAsRead } = useUnreadGreeting()
  return (
    <button
      type="button"
      aria-label={hasUnread ? '和管家聊聊这个目标，有新消息' : '和管家聊聊这个目标'}
      title="和管家聊聊这个目标"
      onClick={() => {
        markAsRead()
        appRouter.push(chatHref({ sessionId: `goal:${goalId}` }))
      }}
      className={className}
    >
      <MessageCircle aria-hidden />
      {hasUnread && <span className="absolute top-0.5 right-0.5 size-2.5 rounded-full bg-badge" />}
    </button>
  )
}
