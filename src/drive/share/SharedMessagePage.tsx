import { Share2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { ApiError } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { PublicSharesApi, type PublicMessageShare } from '@/services/PublicSharesApi'
import { NeedsNetworkNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Card } from '@/ui/page/Card'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { SharedMessage } from './SharedMessage'

const TITLE = '分享内容'

/** Messages behind a public link: anybody may read them, without an account. */
export function SharedMessagePage() {
  const token = new URLSearchParams(useSearch()).get('token') ?? ''
  const goBack = () => navigateBack(appRouter)
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader sticky title={TITLE} onBack={goBack} />
          <DesktopPageHeader sticky title={TITLE} titleAlign="start" onBack={goBack} />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="pt-4 pb-[calc(var(--safe-area-bottom)+2rem)]">
        <SharedConversation key={token} token={token} />
      </PageContainer>
    </PageLayout>
  )
}

function SharedConversation({ token }: { token: string }) {
  const isOnline = useOnlineStatus()
  const { share, failure, retry } = useShare(token, isOnline)
  if (share)
    return (
      <div className="flex flex-col gap-4">
        <Card>
          <h1 className="truncate text-base font-semibold">{share.title}</h1>
          <p className="mt-1 text-xs text-muted-foreground">
            {share.authorName} 分享 · {share.messageCount} 条消息 · {formatMonthDayTime(share.sharedAt)}
          </p>
        </Card>
        {share.messages.map((message) => (
          <SharedMessage key={message.id} message={message} />
        ))}
        <footer className="pt-4 text-center text-xs text-muted-foreground">
          由「岚汐记」分享 · 链接持有者可查看，作者可随时取消
        </footer>
      </div>
    )
  if (!isOnline)
    return (
      <NeedsNetworkNotice
        feature={TITLE}
        description="分享内容需要联网后才能查看；联网后可重新打开该分享链接。"
        className="py-24"
      />
    )
  if (!token || failure === 'gone')
    return (
      <p className="flex flex-col items-center gap-3 py-24 text-muted-foreground">
        <Share2 size={36} strokeWidth={1.25} aria-hidden />
        {token ? '分享已失效或不存在' : '缺少分享口令'}
      </p>
    )
  if (failure === 'broken')
    return (
      <OfflineEmptyState
        title="暂时打不开，请稍后重试"
        description="请检查网络连接后重试。"
        onRetry={retry}
        className="py-24"
      />
    )
  return (
    <div className="grid place-items-center py-24 text-muted-foreground">
      <Spinner />
    </div>
  )
}

/** Asks once, and again when the network is back. What was read stays readable without it. */
function useShare(token: string, isOnline: boolean) {
  const [share, setShare] = useState<PublicMessageShare>()
  const [failure, setFailure] = useState<'broken' | 'gone'>()
  const [attempt, setAttempt] = useState(0)
  const isWanted = Boolean(token) && isOnline && !share
  useEffect(() => {
    if (!isWanted) return
    let isCurrent = true
    PublicSharesApi.getPublic(token).then(
      (answer) => isCurrent && setShare(answer),
      (reason: unknown) => {
        if (!isCurrent) return
        appLogger.warn('[Share] 打开公开分享失败', { error: failureText(reason) })
        setFailure(reason instanceof ApiError && reason.status === 404 ? 'gone' : 'broken')
      },
    )
    return () => {
      isCurrent = false
    }
  }, [token, isWanted, attempt])
  const retry = () => {
    setFailure(undefined)
    setAttempt(attempt + 1)
  }
  return { share, failure, retry }
}
