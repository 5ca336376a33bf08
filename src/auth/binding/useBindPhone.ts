import { useState } from 'react'
import { forgetRefusedInvite, getPendingInviteCode } from '@/auth/inviteCode'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { readAccountName, SMS_MOBILE } from '@/core/text/phone'
import { AuthApi } from '@/services/AuthApi'
import { SmsApi } from '@/services/SmsApi'
import type { WechatInfo } from '@/services/WechatAuthApi'
import { useSecondsLeft } from '@/ui/form/useSecondsLeft'
import { CODE_LENGTH, EMPTY_CODE } from '../form/enterCode'
import { PHONE_FAULT } from '../form/SmsFields'
import { useCodePhone } from '../form/useCodePhone'
import { useAuth } from '../useAuth'

type BindMode = 'bindPhone' | 'loginAndBind'

const INVALID_WECHAT = '微信信息无效，请重新登录'

/**
 * The forms of the binding page. A signed-in user adds a phone number to the account. A user who comes from WeChat
 * binds WeChat to an account: to the one with this phone number, or to an existing one with its username and password.
 */
export function useBindPhone({ isDirect, wechatInfo }: { isDirect: boolean; wechatInfo: WechatInfo | null }) {
  const { setUser, wechatBindPhone, wechatLoginAndBind } = useAuth()
  const [mode, setMode] = useState<BindMode>('bindPhone')
  const { phone, setPhone, keepPhone } = useCodePhone('binding')
  const [code, setCode] = useState(EMPTY_CODE)
  const [username, setUsername] = useState('')
  const [password, setPassword] = useState('')
  const [error, setError] = useState(isDirect || wechatInfo ? '' : INVALID_WECHAT)
  const [isLoading, setIsLoading] = useState(false)
  const [isDone, setIsDone] = useState(false)
  const [secondsLeft, setNextCodeAt] = useSecondsLeft()

  const requestCode = async () => {
    setError('')
    setNextCodeAt(Date.now() + 60_000)
    keepPhone()
    try {
      await SmsApi.sendCode(phone)
    } catch (failure) {
      setNextCodeAt(0)
      setError(messageOf(failure, '验证码发送失败，请重试'))
    }
  }

  const findFault = (): string => {
    if (!isDirect && !wechatInfo) return INVALID_WECHAT
    if (mode === 'loginAndBind') return !username.trim() ? '请输入用户名或手机号' : password ? '' : '请输入密码'
    if (!SMS_MOBILE.test(phone)) return PHONE_FAULT
    return code.join('').length === CODE_LENGTH ? '' : '请输入6位验证码'
  }

  const bind = async () => {
    if (isDirect) setUser(await AuthApi.bindPhone({ phone, code: code.join('') }))
    else if (mode === 'loginAndBind') await wechatLoginAndBind(readAccountName(username), password, wechatInfo!)
    else await wechatBindPhone(phone, code.join(''), wechatInfo!, getPendingInviteCode() ?? undefined)
  }

  const explain = (failure: unknown): string => {
    const message = messageOf(failure, mode === 'loginAndBind' ? '登录失败，请重试' : '绑定失败，请重试')
    if (isDirect) return message
    const refusedInvite = forgetRefusedInvite(failure)
    if (refusedInvite) return refusedInvite
    if (mode === 'loginAndBind') {
      if (message.includes('用户名或密码错误')) return '用户名或密码错误'
      return message.includes('已绑定') ? '此账号或微信已绑定，请先解绑' : message
    }
    if (/已注册|登录并绑定/.test(message)) {
      setMode('loginAndBind')
      return '此手机号已注册，请使用"登录并绑定"功能'
    }
    return message.includes('已绑定') ? '此微信已绑定其他账号' : message
  }

  const submit = async () => {
    const fault = findFault()
    setError(fault)
    if (fault) return
    setIsLoading(true)
    try {
      await bind()
      setIsDone(true)
      appRouter.replace('/')
    } catch (failure) {
      setError(explain(failure))
      setIsLoading(false)
    }
  }

  return {
    mode,
    setMode,
    error,
    isLoading,
    isDone,
    submit,
    smsFields: {
      phone,
      onPhoneChange: setPhone,
      code,
      onCodeChange: setCode,
      secondsLeft,
      onRequestCode: requestCode,
      erasesBackwards: true,
      error,
    },
    passwordFields: {
      username,
      onUsernameChange: setUsername,
      password,
      onPasswordChange: setPassword,
      error,
    },
  }
}
