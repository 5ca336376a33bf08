/*
 * Shows the WeChat code in a bottom sheet that is open as long as `appId` is not empty. The parent
 * owns that value, and learns through `onClose` when to clear it.
 */
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { WechatQRCode } from './WechatQRCode'

interface WechatQRDialogProps {
  appId: string
  redirectUri: string
  onClose: () => void
}

export function WechatQRDialog({ appId, redirectUri, onClose }: WechatQRDialogProps) {
  return (
    <BottomSheet open={Boolean(appId)} onClose={onClose} title="微信扫码登录" ariaLabel="微信扫码登录">
      <div className="grid justify-items-center gap-4 text-center">
        <p className="text-sm text-muted-foreground">请使用微信扫描二维码完成登录</p>
        <WechatQRCode appId={appId} redirectUri={redirectUri} />
      </div>
    </BottomSheet>
  )
}
