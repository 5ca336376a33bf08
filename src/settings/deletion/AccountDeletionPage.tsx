import { CircleAlert, CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'wouter'
import { PasswordInput } from '@/auth/form/PasswordInput'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { readAccountName } from '@/core/text/phone'
import { UsersApi } from '@/services/UsersApi'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { Card } from '@/ui/page/Card'
import { StateNotice } from '@/ui/page/EmptyState'
import { SettingsFrame } from '../SettingsFrame'

const TITLE = '注销账号'
const FAREWELL_MS = 2000
const CONSENT_ID = 'confirm-account-deletion'

/** Deletes the account with all its data, on the server and on this device. */
export function AccountDeletionPage() {
  const { user, logout } = useAuth()
  const [hasConsented, setHasConsented] = useState(false)
  const [accountName, setAccountName] = useState('')
  const [password, setPassword] = useState('')
  const [isAsking, setIsAsking] = useState(false)
  const [isSending, setIsSending] = useState(false)
  const [error, setError] = useState('')
  const [isDone, setIsDone] = useState(false)

  const send = async () => {
    setIsSending(true)
    setError('')
    try {
      await UsersApi.requestDeletion({ accountName: readAccountName(accountName), password })
      setIsDone(true)
      // The account no longer exists, so the user is signed out even after leaving this page.
      setTimeout(() => {
        logout()
        appRouter.replace('/login')
      }, FAREWELL_MS)
    } catch (failure) {
      appLogger.error('[AccountDeletion] Submit failed', { error: failureText(failure) })
      setError(messageOf(failure, '提交失败，请稍后重试'))
    }
    setIsSending(false)
  }

  if (isDone)
    return (
      <SettingsFrame title={TITLE}>
        <StateNotice
          mark={<CircleCheck size={56} strokeWidth={1} className="text-success" />}
          title="账号已注销"
          text="你的账号及所有数据已被永久删除。"
          className="my-auto"
        />
      </SettingsFrame>
    )
  return (
    <SettingsFrame title={TITLE}>
      <p className="flex items-center gap-2.5 rounded-control bg-destructive-soft px-3.5 py-2.5 text-sm text-destructive">
        <CircleAlert className="size-4 shrink-0" aria-hidden />
        账号注销操作不可撤销，请谨慎操作
      </p>
      <Card inert={isSending}>
        <h2 className="mb-2 text-base font-semibold">注销须知</h2>
        <ul className="grid list-disc gap-1.5 pl-5 text-muted-foreground">
          <li>
            账号注销后，所有数据（日记、目标、随记、聊天记录等）将被
            <strong className="font-semibold text-foreground">永久删除且不可恢复</strong>
          </li>
          <li>绑定的手机号和微信账号将被解绑</li>
          <li>导出的数据无法重新导入到已注销的账号</li>
        </ul>
        <div className="mt-4 flex items-start gap-2.5">
          <Checkbox
            id={CONSENT_ID}
            checked={hasConsented}
            onCheckedChange={(checked) => setHasConsented(checked === true)}
          />
          <Label htmlFor={CONSENT_ID} className="leading-5">
            我已阅读并同意上述注销须知，确认注销账号
          </Label>
        </div>
      </Card>
      <Card inert={isSending} className="grid gap-3">
        <h2 className="text-base font-semibold">安全验证</h2>
        <p className="text-muted-foreground">为保障账号安全，请输入你的账号名和密码进行验证</p>
        <Input
          aria-label="账号名"
          autoComplete="username"
          placeholder={user?.phone ? `注册手机号：${user.phone}` : '请输入手机号'}
          value={accountName}
          onChange={({ target }) => setAccountName(target.value)}
        />
        <PasswordInput
          aria-label="登录密码"
          autoComplete="current-password"
          placeholder="请输入登录密码"
          value={password}
          onChange={({ target }) => setPassword(target.value)}
        />
        {/* Deletion needs a password. Users who sign in with a code or WeChat may have to set one first. */}
        {user?.hasPassword === false && (
          <>
            <p className="text-muted-foreground">你的账号还没有登录密码，设置后才能注销</p>
            <Button asChild variant="secondary">
              <Link href="/profile/security">去设置登录密码</Link>
            </Button>
          </>
        )}
      </Card>
      {error && (
        <p role="alert" className="text-sm text-destructive">
          {error}
        </p>
      )}
      <Button
        variant="destructive"
        busy={isSending}
        disabled={!hasConsented || !accountName.trim() || !password.trim()}
        onClick={() => setIsAsking(true)}
      >
        确认注销
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="确认注销账号"
        text="注销后所有数据将被永久删除且不可恢复，确定要继续吗？"
        confirm="确定注销"
        isDangerous
        onConfirm={() => void send()}
      />
    </SettingsFrame>
  )
}
