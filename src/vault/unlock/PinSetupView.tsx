import { useState, type FormEvent } from 'react'
import { plainDigits } from '@/core/text/readNumber'
import { Button } from '@/ui/form/Button'
import { cleanWhileTyping } from '@/ui/form/cleanWhileTyping'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { PIN_LENGTH } from '../entry/PinKeypad'
import { UnlockFrame } from './UnlockFrame'
import type { VaultUnlock } from './useVaultUnlock'

export function PinSetupView({ unlock }: { unlock: VaultUnlock }) {
  const [pin, setPin] = useState('')
  const [repeated, setRepeated] = useState('')
  const isFilled = pin.length === PIN_LENGTH && repeated.length === PIN_LENGTH
  const type = (change: (digits: string) => void) => (digits: string) => {
    change(digits)
    unlock.clearError()
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (isFilled) unlock.choosePin(pin, repeated)
  }
  return (
    <UnlockFrame
      title="设置隐私空间密码"
      text="端到端加密需要独立密码保护主密钥。请设置 6 位数字密码。"
      error={unlock.error}
    >
      <form onSubmit={submit} className="grid w-full gap-4 text-left">
        <PinField takesFocus label="设置密码" value={pin} onChange={type(setPin)} />
        <PinField label="再次输入" value={repeated} onChange={type(setRepeated)} />
        <Button type="submit" busy={unlock.isSubmitting} disabled={!isFilled || unlock.isSubmitting}>
          继续
        </Button>
      </form>
    </UnlockFrame>
  )
}

const toPin = (typed: string): string => plainDigits(typed).replace(/\D/g, '').slice(0, PIN_LENGTH)

interface PinFieldProps {
  label: string
  takesFocus?: boolean
  value: string
  onChange: (digits: string) => void
}

const PinField = (props: PinFieldProps) => (
  <Field label={props.label}>
    {/* `one-time-code`, because with a normal password field the browser would offer to replace the saved login
        password with the PIN. */}
    <Input
      type="password"
      // The field for the login password had the focus and has just disappeared. Without `autoFocus`, the page's back
      // button would get the focus.
      autoFocus={props.takesFocus}
      inputMode="numeric"
      autoComplete="one-time-code"
      value={props.value}
      onChange={cleanWhileTyping(toPin, props.onChange)}
    />
  </Field>
)
