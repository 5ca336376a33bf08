import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Textarea } from '@/ui/form/Textarea'
import { UnlockLink, UnlockFrame } from './UnlockFrame'
import type { VaultUnlock } from './useVaultUnlock'

/** A shorter input can't be the whole code. */
const MIN_LETTERS = 16

export function RecoveryUnlockView({ unlock }: { unlock: VaultUnlock }) {
  const [code, setCode] = useState('')
  const isLongEnough = code.replace(/[^A-Za-z0-9]/g, '').length >= MIN_LETTERS
  return (
    <UnlockFrame
      title="使用恢复码解锁"
      text="输入开启端到端加密时保存的恢复码，解锁后可重新设置密码。"
      error={unlock.error}
    >
      <Textarea
        rows={4}
        aria-label="恢复码"
        placeholder="XXXX-XXXX-XXXX-..."
        autoComplete="off"
        autoCapitalize="characters"
        spellCheck={false}
        value={code}
        onChange={(event) => {
          setCode(event.target.value)
          unlock.clearError()
        }}
        className="font-mono break-all"
      />
      <Button
        busy={unlock.isSubmitting}
        disabled={!isLongEnough || unlock.isSubmitting}
        onClick={() => unlock.enterRecoveryCode(code)}
        className="mt-4 w-full"
      >
        {unlock.isSubmitting ? '正在解锁...' : '解锁'}
      </Button>
      <UnlockLink onClick={() => unlock.chooseRecovery(false)}>返回密码解锁</UnlockLink>
    </UnlockFrame>
  )
}
