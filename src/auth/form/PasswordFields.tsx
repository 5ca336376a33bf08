import { useId } from 'react'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { FIELD_LABEL } from './fieldLabel'
import { FormError } from './FormError'
import { PasswordInput } from './PasswordInput'

interface PasswordFieldsProps {
  username: string
  onUsernameChange: (username: string) => void
  password: string
  onPasswordChange: (password: string) => void
  error: string
}

export function PasswordFields(props: PasswordFieldsProps) {
  const id = useId()
  return (
    <>
      <div className="grid gap-1.5">
        <Label htmlFor={`${id}-name`} className={FIELD_LABEL}>
          用户名/手机号
        </Label>
        <Input
          id={`${id}-name`}
          autoComplete="username"
          autoCapitalize="off"
          placeholder="请输入用户名或手机号"
          value={props.username}
          onChange={(event) => props.onUsernameChange(event.target.value)}
        />
      </div>
      <div className="grid gap-1.5">
        <Label htmlFor={`${id}-password`} className={FIELD_LABEL}>
          密码
        </Label>
        <PasswordInput
          id={`${id}-password`}
          autoComplete="current-password"
          placeholder="请输入密码"
          value={props.password}
          onChange={(event) => props.onPasswordChange(event.target.value)}
        />
      </div>
      <FormError text={props.error} />
    </>
  )
}
