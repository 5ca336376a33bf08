import { Settings } from 'lucide-react'
import { Link } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { SystemApi } from '@/services/SystemApi'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageLayout } from '@/ui/page/PageLayout'
import { RewardPoolEntry } from '../rewards/RewardPoolEntry'
import { SystemRewardDialogs } from '../tasks/SystemRewardDialogs'
import { TaskList } from '../tasks/TaskList'
import { TaskRecommendationOverlay } from '../tasks/TaskRecommendationOverlay'
import { useRecommendedTasks } from '../tasks/useRecommendedTasks'
import { useSystemTasks } from '../tasks/useSystemTasks'
import { useTaskClaimFlow } from '../tasks/useTaskClaimFlow'
import { SystemFrame, SystemLoading } from '../template/SystemFrame'
import { useSystemProfile } from '../template/useSystemProfile'
import { RealmCard } from './RealmCard'

export function SystemHomePage() {
  const { profile, template, error: failure, isInitialLoading, refresh } = useSystemProfile()
  const { tasks, data: loadedTasks, error, refresh: readTasks } = useSystemTasks()
  const flow = useTaskClaimFlow(tasks)
  const recommended = useRecommendedTasks(!!profile)
  const list = {
    template,
    claimingId: flow.claimingId,
    onAccept: SystemApi.acceptTask,
    onClaim: flow.handleClaim,
  }
  const settings = (
    <HeaderIconButton ariaLabel="系统设置" onClick={() => appRouter.push('/system/settings')}>
      <Settings />
    </HeaderIconButton>
  )
  // Until the profile is loaded, the chosen system and its colours are unknown.
  if (isInitialLoading)
    return (
      <PageLayout fullHeight>
        <SystemLoading label="系统接入中…" />
      </PageLayout>
    )
  return (
    <SystemFrame template={template} title={template.name} subtitle={template.tagline} actions={settings}>
      {!profile && !loadedTasks && (
        <ContentUnavailable failed="系统加载失败" failure={failure} onRetry={() => void refresh({ force: true })} />
      )}
      {profile && (
        <div className="grid gap-stack">
          <RealmCard profile={profile} template={template} />
          <RewardPoolEntry balance={profile.starCoins} template={template} />
          <div className="flex items-center justify-between gap-4 px-1 text-xs">
            <p className="text-balance wrap-anywhere break-keep text-muted-foreground">
              接受后的任务会同步为待办，可在行动页待办处理
            </p>
            <Link href="/goals?seg=todos" className="relative shrink-0 after:absolute after:-inset-3.5">
              去行动页处理 →
            </Link>
          </div>
        </div>
      )}
      {loadedTasks?.length === 0 && (
        <p className="text-center text-sm text-muted-foreground">系统正在观测你的轨迹，稍后会发布任务…</p>
      )}
      {profile && !loadedTasks && error && (
        <ContentUnavailable failed="任务加载失败" failure={error} onRetry={() => void readTasks({ force: true })} />
      )}
      {loadedTasks && (
        <>
          <TaskList
            {...list}
            title="主线任务"
            tasks={tasks.filter(({ category }) => category === 'main')}
            emptyText="创建一个目标即可触发主线任务"
          />
          <TaskList
            {...list}
            title="隐藏任务"
            tasks={tasks.filter(({ category }) => category === 'hidden')}
            emptyText="某些行为会意外触发隐藏任务…"
          />
        </>
      )}
      {recommended.tasks.length > 0 && (
        <TaskRecommendationOverlay
          tasks={recommended.tasks}
          template={template}
          busy={recommended.busy}
          onDecide={recommended.decide}
          onClose={recommended.close}
          onDismissToday={recommended.dismissToday}
        />
      )}
      <SystemRewardDialogs template={template} flow={flow} />
    </SystemFrame>
  )
}
