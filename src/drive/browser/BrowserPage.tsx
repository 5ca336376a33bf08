import { ArrowLeft, Check, ExternalLink, Link2Off } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { Button } from '@/ui/form/Button'
import { useCopied } from '@/ui/form/useCopied'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { StateNotice } from '@/ui/page/EmptyState'
import { HeaderBar } from '@/ui/page/HeaderBar'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { readBrowsableUrl } from './readBrowsableUrl'

const leave = () => navigateBack(appRouter)

/** Shows a web page inside the app, in a sandboxed iframe. */
export function BrowserPage() {
  const url = readBrowsableUrl(new URLSearchParams(useSearch()).get('url'))
  const isOnline = useOnlineStatus()
  /** The page that was opened while online. It stays open offline, so the user keeps what they read or filled in. */
  const [openUrl, setOpenUrl] = useState<string>()
  if (url && isOnline && openUrl !== url.href) setOpenUrl(url.href)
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
  if (!isOnline && openUrl !== url.href)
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
  const { onLoad, goBack } = useFrameHistory()
  const { copied, copy } = useCopied()
  useBackInterceptor(() => {
    goBack()
    return true
  })
  const copyAddress = async () => {
    if (await copy(url.href)) toast.success('网页地址已复制')
    else toast.error('复制失败，请手动复制网页地址')
  }
  return (
    <Frame
      onBack={goBack}
      middle={
        <button
          type="button"
          aria-label="复制网页地址"
          title="点击复制网页地址"
          onClick={() => void copyAddress()}
          className="ui-control mx-auto flex h-9 max-w-full min-w-0 items-center gap-1.5 rounded-full px-4 text-sm hover:bg-fill"
        >
          <span className="truncate">{url.hostname}</span>
          {copied && <Check size={16} aria-hidden className="shrink-0 text-success" />}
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
        src={url.href}
        onLoad={onLoad}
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

/**
 * Goes back within the iframe. The app can't read the history of pages of other origins, so it counts their `load`
 * events to know whether there is a page to go back to.
 */
function useFrameHistory() {
  const depth = useRef(0)
  const isGoingBack = useRef(false)
  return {
    onLoad: () => {
      depth.current += isGoingBack.current ? -1 : 1
      isGoingBack.current = false
    },
    goBack: () => {
      if (depth.current <= 1) {
        leave()
        return
      }
      isGoingBack.current = true
      // The iframe's navigation steps are part of the window's history, so this goes back within the iframe.
      window.history.back()
    },
  }
}
