import { Eye, EyeOff } from 'lucide-react'
import { useId, useState } from 'react'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { FIELD_LABEL } from './fieldLabel'

interface PasswordFieldsProps {
  username: string
  onUsernameChange: (username: string) => void
  password: string
  onPasswordChange: (password: string) => void
}

export function PasswordFields(props: PasswordFieldsProps) {
  const id = useId()
  const [isShown, setIsShown] = useState(false)
  const EyeIcon = isShown ? EyeOff : Eye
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
        <div className="relative">
          <Input
            id={`${id}-password`}
            type={isShown ? 'text' : 'password'}
            autoComplete="current-password"
            placeholder="请输入密码"
            className="pr-11"
            value={props.password}
            onChange={(event) => props.onPasswordChange(event.target.value)}
          />
          <button
            type="button"
            aria-label={isShown ? '隐藏密码' : '显示密码'}
            onClick={() => setIsShown(!isShown)}
            className="absolute inset-y-0 right-0 grid w-11 place-items-center text-muted-foreground hover:text-foreground"
          >
            <EyeIcon className="size-5" />
          </button>
        </div>
      </div>
    </>
  )
}
