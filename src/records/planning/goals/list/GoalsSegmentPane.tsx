import { Sparkles } from 'lucide-react'
import { useImperativeHandle, type ComponentType, type Ref } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { VelmorineGoal } from '@/ui/icons/brandIcons'
import { EmptyState, StateNotice } from '@/ui/page/EmptyState'
import { FailureIcon } from '@/ui/page/LoadFailed'
import { PageContainer } from '@/ui/page/PageContainer'
import { Skeleton } from '@/ui/page/Skeleton'
import type { ActionPaneHandle } from '../../actionHub/actionPanes'
import { GoalQuoteCard } from './GoalQuoteCard'
import { SortableGoalList } from './SortableGoalList'
import { useActionGoals } from './useActionGoals'

/** The goals as a tab of the action page. */
export const GoalsSegmentPane: ComponentType<{ ref?: Ref<ActionPaneHandle> }> = ({ ref }) => {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const list = useActionGoals()
  useImperativeHandle(ref, () => ({ create: () => appRouter.push('/create-goal') }))
  return (
    <PageContainer
      maxWidth="desktop"
      className="pt-3"
      style={useComposerDockPadding('calc(var(--mobile-tabbar-height) + 2rem)')}
    >
      <section aria-label="路线" className="flex items-end justify-between gap-3 pb-5">
        <div>
          <p className="text-xs text-muted-foreground">路线</p>
          <h2 className="text-xl font-semibold tabular-nums">{headlineOf(list)}</h2>
          <p className="text-xs text-muted-foreground tabular-nums">
            已完成 {list.isLoading || list.loadError ? '—' : list.completedCount} 个
          </p>
        </div>
        <Button variant="secondary" size="sm" busy={list.discovering} onClick={list.handleStartDiscovery}>
          {list.discovering ? (
            '提交中…'
          ) : (
            <>
              <Sparkles size={16} aria-hidden className="text-primary" />
              小汐发现
            </>
          )}
        </Button>
      </section>
      {list.loadError ? (
        <StateNotice
          mark={<FailureIcon />}
          title="目标加载失败"
          text="网络或登录状态异常时可能出现，目标数据没有丢失，重试即可"
        >
          <Button variant="secondary" onClick={list.retryLoad}>
            重新加载
          </Button>
        </StateNotice>
      ) : list.goals.length ? (
        <SortableGoalList
          goals={list.goals}
          hasKeyboard={isActive}
          onMove={(id, onto) => void list.moveGoal(id, onto)}
        />
      ) : list.isLoading ? (
        <div role="status" aria-label="正在加载目标…" className="grid gap-stack">
          <Skeleton className="h-56 rounded-card" />
          <Skeleton className="h-44 rounded-card" />
        </div>
      ) : (
        <EmptyState
          icon={VelmorineGoal}
          title="还没有设立目标"
          hint="点击页头加号新建目标，或打开岚汐的灵感一起定目标"
        />
      )}
      <GoalQuoteCard />
    </PageContainer>
  )
}

function headlineOf({ isLoading, loadError, activeCount }: ReturnType<typeof useActionGoals>): string {
  if (isLoading) return '正在加载目标…'
  if (loadError) return '目标暂时读不到'
  return activeCount ? `${activeCount} 个目标在推进` : '还没有在推进的目标'
}
