import { useEffect, useState } from 'react'
import { useSearch } from 'wouter'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { WorkoutApi, type SharedWorkoutPlan } from '@/services/WorkoutApi'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { NeedsNetworkNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { SharedWorkoutPreview } from './SharedWorkoutPreview'

const TITLE = '课程分享'
const leave = (): void => navigateBack(appRouter)

/** A course behind a public link: anybody may see it, and take it over with an account. */
export function SharedWorkoutPage() {
  const token = new URLSearchParams(useSearch()).get('token') ?? ''
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader sticky title={TITLE} onBack={leave} />
          <DesktopPageHeader sticky title={TITLE} titleAlign="start" onBack={leave} />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="flex grow flex-col pt-2">
        <SharedCourse key={token} token={token} />
      </PageContainer>
    </PageLayout>
  )
}

function SharedCourse({ token }: { token: string }) {
  const isOnline = useOnlineStatus()
  /** null: withdrawn. */
  const [plan, setPlan] = useState<SharedWorkoutPlan | null>()
  const [hasFailed, setFailed] = useState(false)
  const [attempt, setAttempt] = useState(0)
  const isWanted = token !== '' && isOnline && !plan
  useEffect(() => {
    if (!isWanted) return
    let isCurrent = true
    WorkoutApi.getSharedPlan(token).then(
      (answer) => isCurrent && setPlan(answer ?? null),
      (failure: unknown) => {
        if (!isCurrent) return
        appLogger.warn('[Workout] 打开公开课程失败', { error: failureText(failure) })
        setFailed(true)
      },
    )
    return () => {
      isCurrent = false
    }
  }, [token, isWanted, attempt])

  if (plan) return <SharedWorkoutPreview plan={plan} token={token} />
  if (!token || plan === null)
    return (
      <EmptyState icon={VelmorineWorkout} title={token ? '分享已失效或不存在' : '缺少分享口令'} className="my-auto" />
    )
  if (!isOnline)
    return (
      <NeedsNetworkNotice
        feature={TITLE}
        description="课程分享需要联网后才能查看；联网后可重新打开该分享链接。"
        className="my-auto"
      />
    )
  if (hasFailed)
    return (
      <OfflineEmptyState
        title="暂时打不开，请稍后重试"
        description="请检查网络连接后重试。"
        onRetry={() => {
          setFailed(false)
          setAttempt(attempt + 1)
        }}
        className="my-auto"
      />
    )
  return <Spinner className="m-auto" />
}
