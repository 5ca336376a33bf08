import { useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { useBusy } from '@/ui/form/useBusy'
import { secretText, type VaultSecret } from '../api/VaultSecret'
import { isLongEnough, TOO_SHORT } from '../entry/patternGrid'
import { PIN_LENGTH } from '../entry/PinKeypad'
import { saveVaultSecret } from './saveVaultSecret'

type SecretKind = 'pin' | 'pattern'

const NAMES = { pin: '数字密码', pattern: '图形密码' }

/** The user enters a new PIN or pattern twice. If both entries match, it is saved automatically. */
export function useNewSecret(initialKind: SecretKind | undefined, onError: (text?: string) => void) {
  const [kind, setKind] = useState(initialKind)
  const [typed, setTyped] = useState('')
  /** The first entry, which the second one must match. */
  const [first, setFirst] = useState<string>()
  /** Used as `key`, so the pattern grid is empty at every step. */
  const [step, setStep] = useState(0)
  const saving = useBusy()

  const beginWith = (kept?: string) => {
    setTyped('')
    setFirst(kept)
    setStep((count) => count + 1)
  }
  const refuse = (text: string, kept?: string) => {
    beginWith(kept)
    onError(text)
  }
  const save = (secret: VaultSecret, name: string) =>
    saving.run(async () => {
      try {
        await saveVaultSecret(secret)
      } catch (failure) {
        appLogger.error(`[PrivacyVault] 设置${name}失败`, { error: failureText(failure) })
        // Keeps the first entry, so the user can retry by entering the secret once more.
        refuse(messageOf(failure, '设置失败，请重试'), secretText(secret))
        return
      }
      appLogger.info(`[PrivacyVault] ${name}已更新（MK 已重新包裹）`)
      toast.success(`${name}设置成功`)
      beginWith()
    })

  return {
    kind,
    typed,
    step,
    isConfirming: first !== undefined,
    isSaving: saving.isBusy,
    choose: (chosen: SecretKind) => {
      setKind(chosen)
      beginWith()
      onError()
    },
    restart: () => {
      beginWith()
      onError()
    },
    typePin: (pin: string) => {
      onError()
      setTyped(pin)
      if (pin.length < PIN_LENGTH) return
      if (first === undefined) beginWith(pin)
      else if (first === pin) void save({ passcode: pin }, NAMES.pin)
      else refuse('两次输入的密码不一致，请重新设置')
    },
    drawPattern: (pattern: string) => {
      onError()
      if (first === undefined && !isLongEnough(pattern)) refuse(TOO_SHORT)
      else if (first === undefined) beginWith(pattern)
      else if (first === pattern) void save({ pattern }, NAMES.pattern)
      else refuse('两次绘制的图案不一致，请重试')
    },
  }
}
