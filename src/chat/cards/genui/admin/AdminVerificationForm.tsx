import { useId, useState, type FormEvent } from 'react'
import { PasswordInput } from '@/auth/form/PasswordInput'
import { Button } from '@/ui/form/Button'
import { Label } from '@/ui/form/Label'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'

interface AdminVerificationFormProps {
  busy: boolean
  /** This phone supports the confirmation by fingerprint. */
  canSign: boolean
  /** The administrator has already set up the confirmation by fingerprint. */
  fingerprintEnabled: boolean
  onSubmit: (password: string | undefined, biometric: boolean) => Promise<unknown>
  onClose: () => void
}

export function AdminVerificationForm({
  busy,
  canSign,
  fingerprintEnabled,
  onSubmit,
  onClose,
}: AdminVerificationFormProps) {
  const [password, setPassword] = useState('')
  const fieldId = useId()
  useFocusAfterSaving(busy)
  const submit = async (biometric: boolean) => {
    if (!password || busy) return
    await onSubmit(password, biometric)
    setPassword('')
  }
  const confirm = (event: FormEvent) => {
    event.preventDefault()
    void submit(false)
  }
  return (
    <form onSubmit={confirm} className="flex flex-col gap-2.5 border-t border-border pt-2.5">
      {canSign && fingerprintEnabled && (
        <Button size="sm" disabled={busy} onClick={() => void onSubmit(undefined, true)}>
          使用指纹确认
        </Button>
      )}
      <Label htmlFor={fieldId}>账号密码</Label>
      <PasswordInput
        id={fieldId}
        autoComplete="current-password"
        maxLength={128}
        disabled={busy}
        value={password}
        onChange={(event) => setPassword(event.target.value)}
      />
      <div className="flex flex-wrap gap-2">
        <Button
          type="submit"
          size="sm"
          variant={canSign && fingerprintEnabled ? 'secondary' : 'default'}
          disabled={busy || !password}
        >
          用密码确认
        </Button>
        {canSign && (
          <Button size="sm" variant="outline" disabled={busy || !password} onClick={() => void submit(true)}>
            确认并启用指纹
          </Button>
        )}
        <Button size="sm" variant="ghost" disabled={busy} onClick={onClose}>
          返回
        </Button>
      </div>
    </form>
  )
}
