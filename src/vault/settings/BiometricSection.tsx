import { FingerprintPattern } from 'lucide-react'
import { toast } from 'sonner'
import { cn } from '@/ui/cn'
import { Switch } from '@/ui/form/Switch'
import { Surface } from '@/ui/overlays/Surface'
import { Spinner } from '@/ui/page/Spinner'
import { bindBiometric, unbindBiometric } from '../biometric/biometricBinding'
import { isBiometricSupported } from '../biometric/biometricPlugin'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import type { VaultStatus } from '../session/VaultStatus'
import { useVaultChange } from './useVaultChange'

interface BiometricSectionProps {
  status: VaultStatus
  onError: (text?: string) => void
}

export function BiometricSection({ status, onError }: BiometricSectionProps) {
  const { isBusy, change } = useVaultChange(onError, '操作失败，请重试', '[PrivacyVault] 指纹开关失败')
  const canUse = status.biometricAvailable === 'android' && isBiometricSupported()
  const isOn = !!status.biometricEnabled && !!status.hasBiometricKey
  const text = !canUse
    ? '仅 Android App 支持指纹解锁'
    : isOn
      ? '已开启：进入隐私空间时自动弹出指纹验证'
      : '开启后进入隐私空间自动弹出指纹验证'
  const toggle = (isWished: boolean) =>
    change(async () => {
      await (isWished ? bindBiometric() : unbindBiometric())
      if (isWished) toast.success('指纹解锁已开启')
      await usePrivacyVaultStore.getState().init()
    })
  return (
    <Surface
      as="section"
      className={cn('flex items-center gap-3 rounded-card p-4 md:px-5', !canUse && 'text-muted-foreground')}
    >
      <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
        <FingerprintPattern className="size-5" />
      </span>
      <div className="min-w-0 grow">
        <h2 className="font-semibold md:text-sm">指纹解锁</h2>
        <p className="text-xs text-pretty wrap-anywhere break-keep text-muted-foreground">{text}</p>
      </div>
      {isBusy && <Spinner />}
      {canUse && (
        <Switch
          aria-label="指纹解锁"
          checked={isOn}
          disabled={isBusy}
          onCheckedChange={(isWished) => void toggle(isWished)}
        />
      )}
    </Surface>
  )
}
