import { useId, useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { RecoveryCodeBox } from '../entry/RecoveryCodeBox'
import { UnlockFrame } from './UnlockFrame'
import type { VaultUnlock } from './useVaultUnlock'

export function RecoveryCodeView({ unlock, code }: { unlock: VaultUnlock; code: string }) {
  const [isSaved, setIsSaved] = useState(false)
  const id = useId()
  const say = (isNowSaved: boolean) => {
    setIsSaved(isNowSaved)
    unlock.noteCodeSaved(isNowSaved)
  }
  const text = (
    <>
      恢复码是忘记密码时找回隐私内容的唯一方式。
      <span className="block text-foreground">它只展示这一次，服务端也无法帮你找回。</span>
    </>
  )
  return (
    <UnlockFrame title="请保存恢复码" text={text} error={unlock.error}>
      <RecoveryCodeBox code={code} />
      <div className="my-5 flex w-full gap-3 text-left text-sm">
        <Checkbox id={id} checked={isSaved} onCheckedChange={(checked) => say(checked === true)} />
        <label htmlFor={id} className="text-balance wrap-anywhere break-keep">
          我已抄写/保存恢复码，明白丢失后无法找回隐私内容
        </label>
      </div>
      <Button
        busy={unlock.isSubmitting}
        disabled={!isSaved || unlock.isSubmitting}
        onClick={unlock.finishSetUp}
        className="w-full"
      >
        进入隐私空间
      </Button>
    </UnlockFrame>
  )
}
