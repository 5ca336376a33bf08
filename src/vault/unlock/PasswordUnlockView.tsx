import { FingerprintPattern } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import { Link } from 'wouter'
import { PasswordInput } from '@/auth/form/PasswordInput'
import { useAuth } from '@/auth/useAuth'
import { Button } from '@/ui/form/Button'
import { PatternLock } from '../entry/PatternLock'
import { PIN_LENGTH, PinKeypad } from '../entry/PinKeypad'
import { UnlockLink, UnlockFrame } from './UnlockFrame'
import type { VaultUnlock } from './useVaultUnlock'

const HINT = 'pt-4 text-xs text-muted-foreground'

export function PasswordUnlockView({ unlock }: { unlock: VaultUnlock }) {
  const { method, error, isSubmitting, fingerprint } = unlock
  // An account that signs in by SMS code or WeChat may have no password.
  const lacksPassword = useAuth().user?.hasPassword === false && method === 'account'
  const text =
    method === 'account' ? '首次使用：输入登录密码即可解锁，之后可在隐私空间设置专属密码' : '输入密码解锁以查看隐私文件'
  return (
    <UnlockFrame title="隐私空间" text={text} error={error}>
      {lacksPassword ? (
        <>
          <p className="text-sm text-balance wrap-anywhere break-keep">
            你的账号还没有登录密码，设置后就能打开隐私空间
          </p>
          <Button asChild className="mt-4 w-full">
            <Link href="/profile/security">去设置登录密码</Link>
          </Button>
        </>
      ) : (
        <Entry key={method} unlock={unlock} />
      )}
      {fingerprint.isOffered && (
        <Button
          variant="secondary"
          busy={fingerprint.isBusy}
          disabled={isSubmitting}
          onClick={() => void fingerprint.ask()}
          className="mt-5 w-[280px]"
        >
          {!fingerprint.isBusy && <FingerprintPattern className="size-5" />}
          指纹解锁
        </Button>
      )}
      <UnlockLink onClick={() => unlock.chooseRecovery(true)}>忘记密码？使用恢复码</UnlockLink>
    </UnlockFrame>
  )
}

function Entry({ unlock }: { unlock: VaultUnlock }) {
  const { method, pin, error, isSubmitting, tries } = unlock
  if (method === 'account') return <AccountPassword unlock={unlock} />
  if (method === 'pattern')
    return (
      <>
        <h3 className="pb-4 text-xs text-muted-foreground">图形密码</h3>
        <PatternLock key={tries} hasError={!!error} disabled={isSubmitting} onComplete={unlock.drawPattern} />
        <p className={HINT}>{isSubmitting ? '正在解锁...' : '至少连接 4 个点，完成后松手'}</p>
      </>
    )
  return (
    <>
      <h3 className="pb-4 text-xs text-muted-foreground">数字密码</h3>
      <PinKeypad takesFocus value={pin} disabled={isSubmitting} onChange={unlock.typePin} />
      <p className={HINT}>{isSubmitting ? '正在解锁...' : `输入 ${PIN_LENGTH} 位数字密码，输满自动解锁`}</p>
    </>
  )
}

function AccountPassword({ unlock }: { unlock: VaultUnlock }) {
  const [password, setPassword] = useState('')
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (password) unlock.enterPassword(password)
  }
  return (
    <form onSubmit={submit} className="grid w-full gap-4">
      <PasswordInput
        value={password}
        onChange={(event) => {
          setPassword(event.target.value)
          unlock.clearError()
        }}
        placeholder="登录密码"
        aria-label="登录密码"
        autoComplete="current-password"
        disabled={unlock.isSubmitting}
      />
      <Button type="submit" busy={unlock.isSubmitting} disabled={!password || unlock.isSubmitting}>
        解锁
      </Button>
    </form>
  )
}
