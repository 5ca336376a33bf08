import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { isDesktopWeb, isNativeApp } from '@/core/platform/platform'
import { ConnectorsApi, type FeishuOAuthStart } from '@/services/ConnectorsApi'
import { Button } from '@/ui/form/Button'

/** The links are hidden this many seconds before they expire, so that the user never opens an expired one. */
const EXPIRY_MARGIN_S = 15

interface FeishuOAuthPanelProps {
  /** The id of a connection that is authorised again. Undefined for a new one. */
  connectionId?: string
  /** Switches to the form with credentials. */
  onUseCredentials?: () => void
}

export function FeishuOAuthPanel({ connectionId, onUseCredentials }: FeishuOAuthPanelProps) {
  const [links, setLinks] = useState<FeishuOAuthStart>()
  const [fault, setFault] = useState('')
  const [attempt, setAttempt] = useState(0)

  useEffect(() => {
    const stop = new AbortController()
    let expiry: ReturnType<typeof setTimeout> | undefined
    ConnectorsApi.startFeishuOAuth({ native: isNativeApp(), ...(connectionId && { connectionId }) }, stop.signal).then(
      (started) => {
        if (stop.signal.aborted) return
        setLinks(started)
        const end = () => {
          setLinks(undefined)
          setFault('授权链接已过期')
        }
        expiry = setTimeout(end, Math.max(started.expiresIn - EXPIRY_MARGIN_S, 0) * 1000)
      },
      () => stop.signal.aborted || setFault('暂时无法发起飞书授权'),
    )
    return () => {
      stop.abort()
      clearTimeout(expiry)
    }
  }, [connectionId, attempt])

  const retry = () => {
    setFault('')
    setAttempt(attempt + 1)
  }
  const follow = (url: string) => {
    if (isNativeApp()) void openInBrowser(url).catch(() => toast.error('无法打开授权页，请重试'))
  }

  return (
    <div className="grid gap-3">
      <h3 className="font-semibold">{connectionId ? '重新授权飞书账号' : '授权飞书账号'}</h3>
      <p className="text-sm text-muted-foreground">
        {connectionId
          ? '请使用原连接的飞书账号授权。'
          : '授权后，AI 可搜索你能访问的飞书云文档、读取新版文档和查看日程。'}
      </p>
      {fault ? (
        <>
          <p role="alert" className="text-sm text-destructive">
            {fault}
          </p>
          <Button variant="outline" onClick={retry}>
            重试
          </Button>
        </>
      ) : !links ? (
        <Button disabled>准备授权…</Button>
      ) : isDesktopWeb() ? (
        <AuthorisationLink url={links.url} label="通过飞书授权" onFollow={follow} />
      ) : (
        <>
          <AuthorisationLink url={links.appLink} label="打开飞书 App 授权" onFollow={follow} opensAnew />
          <AuthorisationLink url={links.url} label="使用浏览器授权" onFollow={follow} isSecond />
        </>
      )}
      {onUseCredentials && (
        <Button variant="ghost" onClick={onUseCredentials}>
          使用企业应用凭证
        </Button>
      )}
    </div>
  )
}

/**
 * Opens the system browser, where the user is probably signed in to Feishu already. In the app's own web view the user
 * would have to sign in first.
 */
async function openInBrowser(url: string): Promise<void> {
  const { nativePlugins } = await import('@/core/platform/nativePlugins')
  await nativePlugins.browser.open({ url })
}

interface AuthorisationLinkProps {
  url: string
  label: string
  onFollow: (url: string) => void
  /** Opens the link in a new window, so that this page stays open while the Feishu app opens. */
  opensAnew?: boolean
  isSecond?: boolean
}

const AuthorisationLink = ({ url, label, onFollow, opensAnew, isSecond }: AuthorisationLinkProps) => (
  <Button asChild variant={isSecond ? 'outline' : 'default'}>
    <a
      href={url}
      {...(opensAnew && !isNativeApp() && { target: '_blank', rel: 'noopener' })}
      onClick={(event) => {
        if (isNativeApp()) event.preventDefault()
        onFollow(url)
      }}
    >
      {label}
    </a>
  </Button>
)
