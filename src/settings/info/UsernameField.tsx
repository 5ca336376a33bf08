import { Check } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { useAuth } from '@/auth/useAuth'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { AuthApi } from '@/services/AuthApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'

const MIN_LENGTH = 2

/** The account's username. It has its own save button, because other users see the name. */
export function UsernameField() {
  const { user, setUser } = useAuth()
  const current = user?.username ?? ''
  const isOnline = useOnlineStatus()
  const id = useId()
  const [typed, setTyped] = useState<string>()
  const { isBusy: isSaving, run } = useFormDraft('username', user?.id, { typed }, (kept) => setTyped(kept.typed))
  /**
   * True after a save has failed. The server may have saved the new name anyway, so the user must be able to save the old
   * name again.
   */
  const [isUnanswered, setIsUnanswered] = useState(false)
  const name = typed ?? current

  const findFault = () => {
    if (!name.trim()) return '用户名不能为空'
    if (name.trim().length < MIN_LENGTH) return `用户名至少${MIN_LENGTH}个字符`
    return name === current && !isUnanswered ? '用户名未更改' : undefined
  }
  const save = async () => {
    if (!isOnline) return void toast.info('修改用户名需要联网，请连网后重试')
    const fault = findFault()
    if (fault) return void toast.error(fault)
    return void run(async () => {
      setIsUnanswered(true)
      setUser(await AuthApi.updateUsername({ username: name.trim() }))
      setIsUnanswered(false)
      // Text typed during the request stays in the field.
      setTyped((now) => (now === typed ? undefined : now))
      toast.success('用户名修改成功')
    }, '修改失败，请重试')
  }
  const label = isOnline ? '保存用户名' : '修改用户名需要联网'
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>用户名</Label>
      <div className="flex gap-2">
        <Input
          id={id}
          placeholder="输入用户名"
          autoComplete="username"
          disabled={!isOnline}
          value={name}
          onChange={({ target }) => setTyped(target.value === current ? undefined : target.value)}
        />
        <Button
          variant="secondary"
          size="icon"
          aria-label={label}
          title={label}
          busy={isSaving}
          disabled={!isOnline}
          onClick={() => void save()}
        >
          {!isSaving && <Check className="size-4.5" aria-hidden />}
        </Button>
      </div>
    </div>
  )
}
