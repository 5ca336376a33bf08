import { useId, useRef } from 'react'
import { formatSmsPhoneInput, SMS_MOBILE } from '@/core/text/phone'
import { cn } from '@/ui/cn'
import { cleanWhileTyping } from '@/ui/form/cleanWhileTyping'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { CodeCells } from './CodeCells'
import { FIELD_LABEL } from './fieldLabel'
import { FormError } from './FormError'

/** This error is shown below the phone number. All other errors are shown below the last field. */
export const PHONE_FAULT = '请输入正确的手机号'

interface SmsFieldsProps {
  phone: string
  onPhoneChange: (phone: string) => void
  code: readonly string[]
  onCodeChange: (code: readonly string[]) => void
  secondsLeft: number
  onRequestCode: () => void
  error: string
  erasesBackwards?: boolean
}

/** Fields for a phone number and the code that was sent to it. */
export function SmsFields(props: SmsFieldsProps) {
  const id = useId()
  const codeRow = useRef<HTMLDivElement>(null)
  const { phone, secondsLeft } = props
  const isPhoneWrong = props.error === PHONE_FAULT
  const mayRequest = SMS_MOBILE.test(phone) && !secondsLeft
  return (
    <>
      <div className="grid gap-1.5">
        <Label htmlFor={id} className={FIELD_LABEL}>
          手机号
        </Label>
        <Input
          id={id}
          type="tel"
          autoComplete="tel"
          placeholder="输入手机号"
          aria-describedby={`${id}-hint`}
          aria-invalid={isPhoneWrong}
          value={phone}
          onChange={cleanWhileTyping(formatSmsPhoneInput, props.onPhoneChange)}
        />
        <p id={`${id}-hint`} className={cn('text-xs', isPhoneWrong ? 'text-destructive' : 'text-muted-foreground')}>
          {isPhoneWrong ? <span role="alert">{PHONE_FAULT}</span> : '使用国际号码时，请带上区号（如 +65）。'}
        </p>
      </div>
      <div className="grid gap-1.5">
        <div className="flex items-center justify-between">
          <span className={FIELD_LABEL}>验证码</span>
          <button
            type="button"
            disabled={!mayRequest}
            onClick={() => {
              props.onRequestCode()
              // Must happen within the click event: otherwise phones don't show the keyboard.
              codeRow.current?.querySelector('input')?.focus()
            }}
            className={cn(TOUCH_AREA, 'text-xs text-primary tabular-nums disabled:text-muted-foreground')}
          >
            {secondsLeft ? `${secondsLeft}秒后重试` : '获取验证码'}
          </button>
        </div>
        <div ref={codeRow}>
          <CodeCells cells={props.code} onChange={props.onCodeChange} erasesBackwards={props.erasesBackwards} />
        </div>
      </div>
      <FormError text={isPhoneWrong ? '' : props.error} />
    </>
  )
}
