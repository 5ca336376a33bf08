/*
 * Shows shared content that is addressed by the `token` query parameter. The frame draws the
 * header and passes the token down, `LinkContent` chooses what to show, and `useShared` calls
 * `read` and keeps its answer. That answer has three states: undefined until one arrives, null for
 * a link without content, and a value that goes to `children`.
 */
import { useEffect, useState, type ReactNode } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { NeedsNetworkNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { StateNotice } from './EmptyState'
import { PageContainer } from './PageContainer'
import { PageHeader } from './PageHeader'
import { PageLayout } from './PageLayout'
import { Spinner } from './Spinner'

interface PublicLinkFrameProps<Shared> {
  title: string
  /** The icon shown if there is no content. */
  mark: ReactNode
  offline: string
  /** Resolves to null or undefined if the link has been revoked. */
  read: (token: string) => Promise<Shared | null | undefined>
  children: (shared: Shared, token: string) => ReactNode
}

/** The page of a public link. The user needs no account to read it. */
export function PublicLinkFrame<Shared>({ title, ...content }: PublicLinkFrameProps<Shared>) {
  // A missing parameter becomes an empty string, for which nothing is requested.
  const token = new URLSearchParams(useSearch()).get('token') ?? ''
  const leave = () => navigateBack(appRouter)
  // The key on `LinkContent` remounts it for another token, so that the content or failure of the
  // previous link isn't shown for the new one.
  return (
    <PageLayout fullHeight header={<PageHeader title={title} onBack={leave} />}>
      <PageContainer maxWidth="desktop" className="flex grow flex-col pt-2">
        <LinkContent key={token} {...content} title={title} token={token} />
      </PageContainer>
    </PageLayout>
  )
}

function LinkContent<Shared>(props: PublicLinkFrameProps<Shared> & { token: string }) {
  const { title, mark, offline, read, children, token } = props
  const isOnline = useOnlineStatus()
  const { shared, hasFailed, retry } = useShared(token, isOnline, read)
  // The order of these checks matters. Content comes first, so that it survives a lost connection,
  // and being offline is reported before a missing token. The spinner remains for a request with
  // neither an answer nor a failure.
  if (shared) return children(shared, token)
  if (!isOnline) return <NeedsNetworkNotice feature={title} description={offline} className="my-auto" />
  if (!token || shared === null)
    return <StateNotice mark={mark} title={token ? '分享已失效或不存在' : '缺少分享口令'} className="my-auto" />
  if (!hasFailed) return <Spinner className="m-auto" />
  return (
    <OfflineEmptyState
      title="暂时打不开，请稍后重试"
      description="请检查网络连接后重试。"
      onRetry={retry}
      className="my-auto"
    />
  )
}

/** Requests the content once, and again when the network is back. Loaded content stays visible offline. */
function useShared<Shared>(token: string, isOnline: boolean, read: PublicLinkFrameProps<Shared>['read']) {
  const [shared, setShared] = useState<Shared | null>()
  const [hasFailed, setFailed] = useState(false)
  const [attempt, setAttempt] = useState(0)
  // Going offline turns this false and coming back turns it true, which runs the effect again.
  // Once content has arrived it stays false.
  const isWanted = token !== '' && isOnline && !shared
  // `read` is a dependency, so callers should pass a stable function. A new one on each render
  // would start another request each time until content is there.
  useEffect(() => {
    if (!isWanted) return
    // Cleanup doesn't abort the request, it only makes its late answer or failure count for
    // nothing.
    let isCurrent = true
    read(token).then(
      (answer) => isCurrent && setShared(answer ?? null),
      (failure: unknown) => {
        if (!isCurrent) return
        appLogger.warn('[Share] 打开公开分享失败', { error: failureText(failure) })
        setFailed(true)
      },
    )
    return () => {
      isCurrent = false
    }
  }, [token, isWanted, attempt, read])
  // A failure changes none of the effect's dependencies, so raising `attempt` is what starts the
  // next request. Clearing the flag brings the spinner back meanwhile.
  const retry = () => {
    setFailed(false)
    setAttempt(attempt + 1)
  }
  return { shared, hasFailed, retry }
}
