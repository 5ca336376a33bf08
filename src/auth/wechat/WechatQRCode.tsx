/*
 * Loads WeChat's script and lets it draw a sign-in code into a container that React leaves empty.
 * An effect does the drawing, and runs again when the app, the return address or the refresh
 * counter changes. A spinner covers the container until the first code is drawn, and a failed load
 * replaces it with a retry button.
 */
import { RefreshCw } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { createOAuthState } from './oauthState'

/**
 * Has to be a full URL, because `loadScript` compares it with `src`, which the browser returns in
 * absolute form.
 */
const SCRIPT_URL: string =
  import.meta.env.VITE_WECHAT_LOGIN_SCRIPT_URL ?? 'https://res.wx.qq.com/connect/zh_CN/htmledition/js/wxLogin.js'

interface WxLoginOptions {
  self_redirect: boolean
  id: string
  appid: string
  scope: string
  redirect_uri: string
  state: string
  style: string
  href: string
}

type WechatWindow = { WxLogin?: new (options: WxLoginOptions) => unknown }

const CONTAINER_ID = 'wechat-qrcode-container'

interface WechatQRCodeProps {
  appId: string
  /** The page that opens after the code was scanned. */
  redirectUri: string
}

/** WeChat's own script draws the QR code. Each code has its own `state`, and only the newest one is accepted. */
export function WechatQRCode({ appId, redirectUri }: WechatQRCodeProps) {
  const container = useRef<HTMLDivElement>(null)
  // Only a trigger: a new number makes the effect run again and draw a code with a fresh `state`.
  const [drawing, setDrawing] = useState(0)
  const [isDrawn, setIsDrawn] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)

  useEffect(() => {
    // The script may finish loading after this run was cleaned up. Drawing then would overwrite
    // the kept `state`, and the code on the screen would no longer be accepted.
    let isShown = true
    const draw = () => {
      const { WxLogin } = window as WechatWindow
      if (!isShown || !WxLogin || !container.current) return
      container.current.replaceChildren()
      new WxLogin({
        self_redirect: false,
        id: CONTAINER_ID,
        appid: appId,
        scope: 'snsapi_login',
        redirect_uri: encodeURIComponent(redirectUri),
        state: createOAuthState(),
        style: 'black',
        href: '',
      })
      setIsDrawn(true)
    }
    loadScript().then(draw, () => isShown && setHasFailed(true))
    return () => {
      isShown = false
    }
  }, [appId, redirectUri, drawing])

  // Both changes are rendered together, so the container is back in the page before the effect
  // looks for it.
  const refresh = () => {
    setHasFailed(false)
    setDrawing(drawing + 1)
  }

  if (hasFailed)
    return (
      <div className="grid justify-items-center gap-4 py-10 text-center text-sm">
        <p role="alert">加载微信登录组件失败，请检查网络连接</p>
        <Button variant="outline" onClick={refresh}>
          <RefreshCw size={16} />
          重试
        </Button>
      </div>
    )
  return (
    <div className="grid justify-items-center gap-2">
      <div className="relative min-h-[300px] min-w-[300px]">
        {!isDrawn && (
          <div className="absolute inset-0 grid place-items-center rounded-card bg-fill">
            <Spinner />
          </div>
        )}
        <div id={CONTAINER_ID} ref={container} />
      </div>
      <Button variant="ghost" size="sm" onClick={refresh}>
        <RefreshCw size={16} />
        刷新二维码
      </Button>
    </div>
  )
}

/** All QR codes share one script element. If loading fails, it is removed, so that the next attempt starts again. */
function loadScript(): Promise<void> {
  if ((window as WechatWindow).WxLogin) return Promise.resolve()
  // An element that is present while `WxLogin` is missing may still be loading, so a second caller
  // waits for its events instead of adding another.
  const present = [...document.scripts].find(({ src }) => src === SCRIPT_URL)
  const script = present ?? document.createElement('script')
  const loaded = new Promise<void>((resolve, reject) => {
    script.addEventListener('load', () => resolve(), { once: true })
    script.addEventListener(
      'error',
      () => {
        script.remove()
        reject(new Error('script not loaded'))
      },
      { once: true },
    )
  })
  if (!present) {
    script.src = SCRIPT_URL
    script.async = true
    document.head.append(script)
  }
  return loaded
}
