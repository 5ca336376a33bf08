import { Lock } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { RecoveryCodeBox } from '../entry/RecoveryCodeBox'
import { renewRecoveryCode } from './saveVaultSecret'
import { useVaultChange } from './useVaultChange'

export function EncryptionSection({ onError }: { onError: (text?: string) => void }) {
  const [code, setCode] = useState<string>()
  const { isBusy, change } = useVaultChange(onError, '生成恢复码失败，请重试', '[PrivacyVault] 生成恢复码失败')
  const renew = () =>
    change(async () => {
      setCode(await renewRecoveryCode())
      toast.success('恢复码已重置，请立即保存')
    })
  return (
    <Surface
      as="section"
      className="rounded-card px-4 pt-4 pb-5 md:grid md:grid-cols-[minmax(0,1fr)_auto] md:items-end md:gap-x-8 md:p-5"
    >
      <div>
        <h2 className="flex items-center gap-2 font-semibold">
          <Lock className="size-5" />
          端到端加密
        </h2>
        <p className="mt-1 text-sm text-pretty wrap-anywhere break-keep text-muted-foreground">
          隐私内容使用仅保存在本机内存中的主密钥加密；服务端与云端只能看到密文。{' '}
          <span className="text-foreground">忘记密码时只能用恢复码找回，请妥善保管。</span>
        </p>
      </div>
      {code && (
        <div className="mt-5 md:col-span-2 md:row-start-2">
          <h3 className="pb-2 text-xs text-muted-foreground">新恢复码（只展示这一次，点击复制）</h3>
          <RecoveryCodeBox code={code} className="md:grid-cols-[repeat(7,auto)]" />
        </div>
      )}
      <Button variant="secondary" busy={isBusy} onClick={() => void renew()} className="mt-4 w-full md:mt-0 md:w-auto">
        {isBusy ? '正在生成...' : '重新生成恢复码'}
      </Button>
    </Surface>
  )
}
