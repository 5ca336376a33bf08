import { useState, type FormEvent } from 'react'
import { isMobileUserAgent, isNativeApp } from '@/core/platform/platform'
import { messageOf } from '@/core/text/messageOf'
import { SMS_MOBILE } from '@/core/text/phone'
import { SmsApi } from '@/services/SmsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { WechatIcon } from '@/ui/icons/WechatIcon'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { CODE_LENGTH, EMPTY_CODE } from '../form/enterCode'
import { PasswordFields } from '../form/PasswordFields'
import { SignInFrame, SignInProgress } from '../form/SignInFrame'
import { PHONE_FAULT, SmsFields } from '../form/SmsFields'
import { useCodePhone } from '../form/useCodePhone'
import { readLastUsername } from '../lastUsername'
import { SIGN_IN_CALLBACK } from '../wechat/redirectToWechat'
import { WechatQRDialog } from '../wechat/WechatQRDialog'
import { AgreementConsent } from './AgreementConsent'
import { AgreementDialog } from './AgreementDialog'
import { LoginPageOfflineNotice } from './LoginPageOfflineNotice'
import { useLogin } from './useLogin'
import { useSmsCountdown } from './useSmsCountdown'
import { VersionLabel } from './VersionLabel'

type LoginMode = 'sms' | 'password'

const MODES = [
  { value: 'sms', label: '短信登录' },
  { value: 'password', label: '密码登录' },
] as const

export function LoginPage() {
  const sign = useLogin()
  const [mode, setMode] = useState<LoginMode>('sms')
  const { phone, setPhone, keepPhone } = useCodePhone('login')
  const [code, setCode] = useState(EMPTY_CODE)
  const [username, setUsername] = useState(readLastUsername)
  const [password, setPassword] = useState('')
  const countdown = useSmsCountdown(phone)

  const requestCode = async () => {
    if (!SMS_MOBILE.test(phone)) return sign.setError(PHONE_FAULT)
    sign.setError('')
    countdown.start()
    keepPhone()
    try {
      await SmsApi.sendCode(phone)
    } catch (failure) {
      const message = messageOf(failure, '验证码发送失败，请重试')
      const wait = Number(/请等待\s*(\d+)\s*秒/.exec(message)?.[1])
      if (wait > 0) countdown.start(wait)
      else countdown.stop()
      sign.setError(message)
    }
  }

  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (sign.isAsking || sign.isLoading) return
    const fault = mode === 'sms' ? smsFault(phone, code.join('')) : passwordFault(username, password)
    sign.setError(fault)
    if (fault) return
    if (mode === 'sms') sign.signInWithSms(phone, code.join(''))
    else sign.signInWithPassword(username, password)
  }

  if (sign.isRedirecting) return <SignInProgress text="登录成功，正在跳转..." />
  return (
    <SignInFrame>
      <header className="text-center">
        <VelmorineAssistant className="mx-auto size-14" strokeWidth={1} />
        <h1 className="mt-3.5 indent-[.16em] font-serif text-3xl font-semibold tracking-[.16em]">岚汐记</h1>
        <p className="mt-1 text-sm tracking-[.08em] text-muted-foreground">随手一记，成长有迹</p>
      </header>
      <form onSubmit={submit} noValidate className="grid gap-5">
        <SegmentedControl
          ariaLabel="登录方式"
          options={MODES}
          value={mode}
          onChange={(next) => {
            setMode(next)
            sign.setError('')
          }}
        />
        <LoginPageOfflineNotice />
        {mode === 'sms' ? (
          <SmsFields
            phone={phone}
            onPhoneChange={setPhone}
            code={code}
            onCodeChange={setCode}
            secondsLeft={countdown.secondsLeft}
            onRequestCode={requestCode}
            error={sign.error}
          />
        ) : (
          <PasswordFields
            username={username}
            onUsernameChange={setUsername}
            password={password}
            onPasswordChange={setPassword}
            error={sign.error}
          />
        )}
        <Button type="submit" busy={sign.isLoading} className="h-12 w-full">
          {sign.isLoading ? '登录中...' : '登录'}
        </Button>
      </form>
      {(!isMobileUserAgent() || isNativeApp()) && (
        <>
          <p className="flex items-center gap-3 text-xs text-muted-foreground before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
            或
          </p>
          <Button variant="secondary" disabled={sign.isLoading} className="w-full" onClick={sign.signInWithWechat}>
            <WechatIcon />
            微信登录
          </Button>
        </>
      )}
      <AgreementConsent isGiven={sign.hasConsent} onChange={sign.setHasConsent} />
      <VersionLabel />
      <AgreementDialog isOpen={sign.isAsking} onCancel={sign.cancel} onAgree={sign.agree} />
      <WechatQRDialog
        appId={sign.qrAppId}
        redirectUri={location.origin + SIGN_IN_CALLBACK}
        onClose={sign.closeQrCode}
      />
    </SignInFrame>
  )
}

function smsFault(phone: string, code: string): string {
  if (!SMS_MOBILE.test(phone)) return PHONE_FAULT
  return code.length === CODE_LENGTH ? '' : '请输入6位验证码'
}

function passwordFault(username: string, password: string): string {
  if (!username.trim()) return '请输入用户名'
  return password ? '' : '请输入密码'
}
