import { FingerprintPattern } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { UnlockLink, UnlockFrame } from './UnlockFrame'
import type { VaultUnlock } from './useVaultUnlock'

const METHOD_NAMES = { pin: '数字密码', pattern: '图形密码', account: '登录密码' }

export const BiometricPromptView = ({ unlock: { fingerprint, method, error } }: { unlock: VaultUnlock }) => (
  <UnlockFrame
    sign={<FingerprintPattern className="mb-3 size-20" strokeWidth={1.25} />}
    title="隐私空间"
    text={fingerprint.isBusy ? '正在验证指纹...' : '请验证指纹以进入'}
    error={error}
  >
    <div className="grid h-control place-items-center">
      {fingerprint.isBusy ? (
        <Spinner label="正在验证指纹" />
      ) : (
        <Button className="min-w-44" onClick={() => void fingerprint.ask()}>
          点击重试指纹
        </Button>
      )}
    </div>
    <UnlockLink onClick={fingerprint.showPassword}>使用{METHOD_NAMES[method]}解锁</UnlockLink>
  </UnlockFrame>
)
