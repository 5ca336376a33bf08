import { useId, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { formatSmsPhoneInput, SMS_MOBILE } from '@/core/text/phone'
import { plainDigits } from '@/core/text/readNumber'
import { AuthApi } from '@/services/AuthApi'
import { SmsApi } from '@/services/SmsApi'
import { Button } from '@/ui/form/Button'
import { cleanWhileTyping } from '@/ui/form/cleanWhileTyping'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { useSecondsLeft } from '@/ui/form/useSecondsLeft'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { SecurityCard } from './SecurityCard'
import { useAccountChange } from './useAccountChange'

const RESEND_AFTER_MS = 60_000

export function maskPhone(phone: string): string {
  if (phone.startsWith('+')) return `+****${phone.slice(-4)}`
  return phone.length === 11 ? `${phone.slice(0, 3)}****${phone.slice(-4)}` : phone
}

export function PhoneSection() {
  const { user, setUser } = useAuth()
  const { busy, outcome, run, refuse } = useAccountChange()
  const [isAsking, setIsAsking] = useState(false)
  const unbind = () =>
    run(
      'unbind',
      async () => {
        setUser(await AuthApi.unbindPhone())
        return undefined
      },
      '解绑失败，请重试',
    )
  // Without the phone number, signing in with the password needs the username. The app may have generated it, so it is
  // shown here.
  const wayBack = user?.hasPassword ? `之后请用用户名「${user.username}」和密码登录。` : ''
  return (
    <SecurityCard title="手机号绑定" {...outcome}>
      {user?.phone ? (
        <div className="flex items-center gap-3">
          <span className="min-w-0 grow">
            <span className="block tabular-nums">{maskPhone(user.phone)}</span>
            <span className="text-xs text-muted-foreground">{user.phoneVerified ? '已绑定' : '未验证'}</span>
          </span>
          <Button variant="outline" size="sm" busy={busy === 'unbind'} onClick={() => setIsAsking(true)}>
            解绑
          </Button>
        </div>
      ) : (
        <PhoneForm busy={busy} run={run} refuse={refuse} onBound={setUser} />
      )}
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="解绑手机号"
        text={`确定要解绑手机号吗？解绑后无法使用短信验证码登录此账号。${wayBack}`}
        confirm="确定解绑"
        onConfirm={() => void unbind()}
      />
    </SecurityCard>
  )
}

interface PhoneFormProps extends Pick<ReturnType<typeof useAccountChange>, 'busy' | 'run' | 'refuse'> {
  onBound: ReturnType<typeof useAuth>['setUser']
}

function PhoneForm({ busy, run, refuse, onBound }: PhoneFormProps) {
  const id = useId()
  const [phone, setPhone] = useState('')
  const [code, setCode] = useState('')
  const [secondsLeft, countTo] = useSecondsLeft()
  const isBinding = busy === 'bind'
  useFocusAfterSaving(isBinding)
  const sendCode = () => {
    if (!SMS_MOBILE.test(phone)) return refuse('请输入正确的手机号')
    const send = async () => {
      await SmsApi.sendCode(phone)
      countTo(Date.now() + RESEND_AFTER_MS)
      return undefined
    }
    return void run('send', send, '发送验证码失败，请重试')
  }
  const bind = () => {
    if (!SMS_MOBILE.test(phone)) return refuse('请输入正确的手机号')
    if (code.length !== 6) return refuse('请输入6位验证码')
    const change = async () => {
      onBound(await AuthApi.bindPhone({ phone, code }))
      return '手机号绑定成功'
    }
    return void run('bind', change, '绑定失败，请重试')
  }
  return (
    <>
      <p className="text-muted-foreground">绑定手机号后可使用短信验证码登录</p>
      <div inert={isBinding} className="grid gap-1.5">
        <Label htmlFor={`${id}-phone`}>手机号</Label>
        <Input
          id={`${id}-phone`}
          type="tel"
          autoComplete="tel"
          placeholder="输入手机号"
          value={phone}
          onChange={cleanWhileTyping(formatSmsPhoneInput, setPhone)}
        />
        <p className="text-xs text-muted-foreground">使用国际号码时，请带上区号（如 +65）。</p>
      </div>
      <div inert={isBinding} className="grid gap-1.5">
        <Label htmlFor={`${id}-code`}>验证码</Label>
        <div className="flex gap-2">
          <Input
            id={`${id}-code`}
            inputMode="numeric"
            autoComplete="one-time-code"
            placeholder="输入验证码"
            maxLength={6}
            value={code}
            onChange={cleanWhileTyping(plainDigits, setCode)}
          />
          <Button variant="outline" busy={busy === 'send'} disabled={secondsLeft > 0} onClick={sendCode}>
            {secondsLeft > 0 ? `${secondsLeft}s` : '发送验证码'}
          </Button>
        </div>
      </div>
      <Button variant="secondary" busy={isBinding} onClick={bind}>
        绑定手机号
      </Button>
    </>
  )
}
