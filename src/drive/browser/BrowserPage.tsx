import { ArrowLeft, Check, ExternalLink, Link2Off } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode, type RefObject } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import { Button } from '@/ui/form/Button'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderBar } from '@/ui/page/HeaderBar'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { readBrowsableUrl } from './readBrowsableUrl'

const COPIED_MS = 2_000

const leave = () => navigateBack(appRouter)

/** A page of the web inside the app, in a frame that can't reach the app. */
export function BrowserPage() {
  const url = readBrowsableUrl(new URLSearchParams(useSearch()).get('url'))
  const isOnline = useOnlineStatus()
  if (!url)
    return (
      <PageRoot className={FULL_HEIGHT}>
        <StateNotice
          mark={<Link2Off size={40} strokeWidth={1.25} aria-hidden />}
          title="链接无效或已被拦截"
          className="m-auto"
        >
          <Button variant="secondary" onClick={leave}>
            返回
          </Button>
        </StateNotice>
      </PageRoot>
    )
  if (!isOnline)
    return (
      <Frame onBack={leave} middle={<p className="truncate text-center text-sm">{url.hostname}</p>}>
        <NeedsNetworkNotice
          feature="网页浏览"
          description="网页浏览需要联网；联网后可从聊天/收藏再次打开该网页。"
          className="m-auto"
        />
      </Frame>
    )
  return <OpenPage key={url.href} url={url} />
}

function OpenPage({ url }: { url: URL }) {
  const frame = useRef<HTMLIFrameElement>(null)
  const { goBack } = useFrameHistory(frame, url.href)
  const [isCopied, setCopied] = useState(false)
  useBackInterceptor(() => {
    goBack()
    return true
  })
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(() => setCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [isCopied])

  const copy = async () => {
    if (!(await copyTextToClipboard(url.href))) {
      toast.error('复制失败，请手动复制网页地址')
      return
    }
    toast.success('网页地址已复制')
    setCopied(true)
  }
  return (
    <Frame
      onBack={goBack}
      middle={
        <button
          type="button"
          aria-label="复制网页地址"
          title="点击复制网页地址"
          onClick={() => void copy()}
          className="ui-control mx-auto flex h-9 max-w-full min-w-0 items-center gap-1.5 rounded-full px-4 text-sm hover:bg-fill"
        >
          <span className="truncate">{url.hostname}</span>
          {isCopied && <Check size={16} aria-hidden className="shrink-0 text-success" />}
        </button>
      }
      action={
        <HeaderIconButton
          ariaLabel="在外部浏览器打开"
          title="在外部浏览器打开"
          onClick={() => openExternalUrl(url.href)}
        >
          <ExternalLink />
        </HeaderIconButton>
      }
    >
      <iframe
        ref={frame}
        src={url.href}
        title={url.hostname}
        sandbox="allow-scripts allow-same-origin allow-popups allow-forms allow-downloads"
        className="w-full grow border-0 bg-white"
      />
    </Frame>
  )
}

interface FrameProps {
  onBack: () => void
  middle: ReactNode
  action?: ReactNode
  children: ReactNode
}

const Frame = ({ onBack, middle, action, children }: FrameProps) => (
  <PageRoot className={FULL_HEIGHT}>
    <HeaderBar sticky>
      <div className="grid h-header grid-cols-[2.25rem_minmax(0,1fr)_2.25rem] items-center gap-1 px-1.5">
        <HeaderIconButton ariaLabel="返回" onClick={onBack}>
          <ArrowLeft />
        </HeaderIconButton>
        {middle}
        {action}
      </div>
    </HeaderBar>
    {children}
  </PageRoot>
)

/** The frame's pages belong to other origins. What the browser loads into it is all that can be known of its way. */
function useFrameHistory(frame: RefObject<HTMLIFrameElement | null>, start: string) {
  const visited = useRef([start])
  useEffect(() => {
    const observer = new PerformanceObserver((list) => {
      for (const entry of list.getEntries() as PerformanceResourceTiming[])
        if (entry.initiatorType === 'iframe' && entry.name !== visited.current.at(-1)) visited.current.push(entry.name)
    })
    observer.observe({ type: 'resource' })
    return () => observer.disconnect()
  }, [])
  return {
    goBack: () => {
      visited.current.pop()
      const before = visited.current.at(-1)
      // Replaced, not opened: another step in the history would lie between this page and the one before it.
      if (before && frame.current) frame.current.contentWindow?.location.replace(before)
      else leave()
    },
  }
}
