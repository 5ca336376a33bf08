import { useId, useState, type FormEvent } from 'react'
import { PasswordInput } from '@/auth/form/PasswordInput'
import { fetchAccount } from '@/auth/SessionRevalidator'
import { useAuth } from '@/auth/useAuth'
import { AuthApi } from '@/services/AuthApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Label } from '@/ui/form/Label'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { SecurityCard } from './SecurityCard'
import { useAccountChange } from './useAccountChange'

const REQUIREMENTS = [
  { text: '至少8个字符', test: /.{8}/s },
  { text: '包含小写字母', test: /[a-z]/ },
  { text: '包含大写字母', test: /[A-Z]/ },
  { text: '包含数字', test: /[0-9]/ },
]

const EMPTY = { current: '', next: '', repeated: '' }

export function PasswordSection() {
  const { user, setUser } = useAuth()
  const hasPassword = user?.hasPassword ?? false
  const [fields, setFields] = useState(EMPTY)
  const { busy, outcome, run, refuse } = useAccountChange()
  const { current, next, repeated } = fields
  useFocusAfterSaving(busy === 'save')
  const title = hasPassword ? '修改密码' : '设置密码'

  const findFault = () => {
    if (hasPassword && !current) return '请输入当前密码'
    if (REQUIREMENTS.some(({ test }) => !test.test(next))) return '新密码不符合要求'
    return next === repeated ? undefined : '两次输入的密码不一致'
  }
  const save = (event: FormEvent) => {
    event.preventDefault()
    const fault = findFault()
    if (fault) return refuse(fault)
    const change = async () => {
      try {
        await AuthApi.updatePassword({ currentPassword: current, newPassword: next })
      } catch (failure) {
        // Another tab or device may have set the first password. The form then has to ask for it.
        if (!hasPassword) await fetchAccount().then(setUser, () => undefined)
        throw failure
      }
      setFields(EMPTY)
      if (user && !hasPassword) setUser({ ...user, hasPassword: true })
      return hasPassword ? '密码修改成功' : '密码设置成功'
    }
    return void run('save', change, '修改失败，请重试')
  }

  const field = (name: keyof typeof EMPTY, label: string, placeholder: string, autoComplete: string) => (
    <Field
      label={label}
      placeholder={placeholder}
      autoComplete={autoComplete}
      value={fields[name]}
      onChange={(value) => setFields({ ...fields, [name]: value })}
    />
  )
  return (
    <SecurityCard id="password" title={title} {...outcome}>
      <form inert={busy === 'save'} onSubmit={save} className="grid gap-3">
        {hasPassword && field('current', '当前密码', '输入当前密码', 'current-password')}
        {field('next', '新密码', '输入新密码', 'new-password')}
        {next && (
          <div className="text-xs text-muted-foreground">
            密码要求：
            <ul>
              {REQUIREMENTS.map(({ text, test }) => (
                <li key={text} className={cn(test.test(next) && 'text-success')}>
                  • {text}
                </li>
              ))}
            </ul>
          </div>
        )}
        {field('repeated', '确认新密码', '再次输入新密码', 'new-password')}
        <Button type="submit" variant="secondary" busy={busy === 'save'}>
          {title}
        </Button>
      </form>
    </SecurityCard>
  )
}

interface FieldProps {
  label: string
  placeholder: string
  autoComplete: string
  value: string
  onChange: (value: string) => void
}

function Field({ label, onChange, ...rest }: FieldProps) {
  const id = useId()
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      <PasswordInput id={id} {...rest} onChange={(event) => onChange(event.target.value)} />
    </div>
  )
}
