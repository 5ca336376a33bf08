import { Eye, EyeOff } from 'lucide-react'
import { useState, type ComponentProps } from 'react'
import { Input } from '@/ui/form/Input'

interface PasswordInputProps extends ComponentProps<typeof Input> {
  /** The word for the secret in the button's label, if it isn't a password. */
  what?: string
}

/** A password field with a button that shows the text. */
export function PasswordInput({ what = '密码', ...props }: PasswordInputProps) {
  const [isShown, setIsShown] = useState(false)
  const EyeIcon = isShown ? EyeOff : Eye
  return (
    <div data-secret="" className="relative">
      <Input {...props} type={isShown ? 'text' : 'password'} className="pr-11" />
      <button
        type="button"
        aria-label={(isShown ? '隐藏' : '显示') + what}
        onClick={() => setIsShown(!isShown)}
        className="absolute inset-y-0 right-0 grid w-11 place-items-center text-muted-foreground hover:text-foreground"
      >
        <EyeIcon className="size-5" />
      </button>
    </div>
  )
}
