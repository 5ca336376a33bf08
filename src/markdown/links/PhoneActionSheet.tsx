import { Copy, Phone } from 'lucide-react'
import { useState } from 'react'
import { toTelHref } from '@/core/navigation/safeLinks'
import { isMobileUserAgent, isNativeApp } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { copyWithToast } from '@/ui/form/copyWithToast'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

/** iPads report that they are Macs, but have several touch points. */
const canDial = (): boolean =>
  isNativeApp() || isMobileUserAgent() || (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1)

function dial(phone: string): void {
  const href = toTelHref(phone)
  if (!href) return
  const link = document.createElement('a')
  link.href = href
  link.rel = 'noopener'
  document.body.append(link)
  link.click()
  link.remove()
}

interface PhoneActionSheetProps {
  open: boolean
  phone: string
  onClose: () => void
}

export function PhoneActionSheet({ open, phone, onClose }: PhoneActionSheetProps) {
  const call = () => {
    onClose()
    dial(phone)
  }
  const copy = async () => {
    await copyWithToast(phone, '号码已复制', '复制失败，请长按号码手动复制')
    onClose()
  }
  return (
    <BottomSheet open={open} onClose={onClose} title="电话号码" subtitle={phone} ariaLabel="电话号码操作">
      <div className="flex flex-col gap-2 pb-2">
        {canDial() && (
          <Button onClick={call}>
            <Phone size={20} />
            拨打电话
          </Button>
        )}
        <Button variant="secondary" onClick={() => void copy()}>
          <Copy size={20} />
          复制号码
        </Button>
        <Button variant="ghost" onClick={onClose}>
          取消
        </Button>
      </div>
    </BottomSheet>
  )
}

/** Returns a sheet, which the caller has to render, and the function that opens it for a phone number. */
export function usePhoneSheet() {
  const [phone, setPhone] = useState<string>()
  return {
    openPhoneSheet: setPhone,
    phoneSheet: phone !== undefined && <PhoneActionSheet open phone={phone} onClose={() => setPhone(undefined)} />,
  }
}
