/*
 * Shows whether WeChat is linked to the account and lets the user link or unlink it. Both changes
 * pass through `run`, which keeps the busy name and the error that the card displays, and both
 * store the account returned by the API with `setUser`. In the native app the whole exchange
 * happens here, through the plugin. In a browser, `bind` just opens the QR dialog or redirects,
 * and the callback path takes over from there.
 */
import { useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useAuth } from '@/auth/useAuth'
import { redirectToWechat } from '@/auth/wechat/redirectToWechat'
import { readReturnedError } from '@/auth/wechat/returnedError'
import { WechatQRCode } from '@/auth/wechat/WechatQRCode'
import { getWechatPlugin, isNativeApp } from '@/core/platform/platform'
import { AuthApi } from '@/services/AuthApi'
import { WechatAuthApi } from '@/services/WechatAuthApi'
import { Button } from '@/ui/form/Button'
import { WechatIcon } from '@/ui/icons/WechatIcon'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { SecurityCard } from './SecurityCard'
import { useAccountChange } from './useAccountChange'

const CALLBACK = '/profile/security/wechat-callback'

export function WechatSection() {
  const { user, setUser } = useAuth()
  const { busy, outcome, run } = useAccountChange()
  const [isAsking, setIsAsking] = useState(false)
  // An empty string means that the QR dialog is closed. There is no separate open flag, so closing
  // the dialog has to clear the id.
  const [qrAppId, setQrAppId] = useState('')
  // If the authorisation on WeChat's page fails, the user returns here with the error in the address.
  const returned = readReturnedError(useSearch()) || undefined

  // Errors thrown in here, such as a missing plugin, are caught by `run` and become the error text
  // of the card. If the plugin answers without a code, the account stays as it is.
  const bind = async () => {
    if (isNativeApp()) {
      const plugin = getWechatPlugin()
      if (!plugin) throw new Error('微信未安装或不可用')
      const { code } = await plugin.login({ scope: 'snsapi_userinfo' })
      if (code) setUser(await AuthApi.bindWechat({ code, isMobile: true }))
    } else {
      const { appId } = await WechatAuthApi.getWebAppId()
      if (appId) setQrAppId(appId)
      else await redirectToWechat(CALLBACK)
    }
    // `run` would show a returned string as the success message. With undefined there is none, and
    // the card shows the new state by itself once the user changes.
    return undefined
  }
  const unbind = async () => {
    setUser(await AuthApi.unbindWechat())
    return undefined
  }
  // An error from the address belongs to an earlier attempt. It is hidden while a change is
  // running, and an error of the latest change takes its place.
  const hasTried = outcome.error !== undefined || busy !== undefined
  return (
    <SecurityCard
      title="微信绑定"
      icon={<WechatIcon />}
      {...outcome}
      error={outcome.error ?? (hasTried ? undefined : returned)}
    >
      {user?.wechatOpenId ? (
        <div className="flex items-center gap-3">
          {user.wechatAvatar && <img src={user.wechatAvatar} alt="微信头像" className="size-10 rounded-full" />}
          <span className="min-w-0 grow">
            <span className="block truncate">{user.wechatNickname || '微信用户'}</span>
            <span className="text-xs text-muted-foreground">已绑定</span>
          </span>
          <Button variant="outline" size="sm" busy={busy === 'unbind'} onClick={() => setIsAsking(true)}>
            解绑
          </Button>
        </div>
      ) : (
        <>
          <p className="text-muted-foreground">绑定微信后可使用微信快捷登录</p>
          <Button variant="secondary" busy={busy === 'bind'} onClick={() => void run('bind', bind, '绑定失败，请重试')}>
            {busy !== 'bind' && <WechatIcon />}
            绑定微信
          </Button>
        </>
      )}
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="解绑微信"
        text="确定要解绑微信账号吗？解绑后无法使用微信登录此账号。"
        confirm="确定解绑"
        onConfirm={() => void run('unbind', unbind, '解绑失败，请重试')}
      />
      <Dialog open={qrAppId !== ''} onOpenChange={(open) => !open && setQrAppId('')}>
        <DialogContent className="max-w-md">
          <DialogHeader>
            <DialogTitle>绑定微信</DialogTitle>
          </DialogHeader>
          <div className="grid justify-items-center gap-3 text-sm text-muted-foreground">
            <WechatQRCode appId={qrAppId} redirectUri={window.location.origin + CALLBACK} />
            请使用微信扫描二维码绑定账号
          </div>
        </DialogContent>
      </Dialog>
    </SecurityCard>
  )
}
