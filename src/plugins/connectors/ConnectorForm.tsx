import { useId } from 'react'
import type { ConnectorVendor, Credentials } from '@/services/ConnectorsApi'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'

interface ConnectorFormProps {
  vendor: ConnectorVendor
  isEditing: boolean
  name: string
  onNameChange: (name: string) => void
  /** An error message about the name. */
  fault?: string
  credentials: Credentials
  onCredentialsChange: (credentials: Credentials) => void
}

export function ConnectorForm(props: ConnectorFormProps) {
  const { vendor, isEditing, name, fault, credentials } = props
  const id = useId()
  return (
    <div className="grid gap-4">
      <h3 className="font-semibold">{isEditing ? '更新凭证' : '新建连接'}</h3>
      <div className="grid gap-2">
        <Label htmlFor={`${id}name`}>名称</Label>
        <Input
          id={`${id}name`}
          value={name}
          readOnly={isEditing}
          placeholder="给这个连接起个名字"
          autoComplete="off"
          aria-invalid={!!fault}
          aria-describedby={`${id}fault`}
          onChange={({ target }) => props.onNameChange(target.value)}
        />
        <p id={`${id}fault`} role="alert" className="text-xs text-destructive empty:hidden">
          {fault}
        </p>
      </div>
      {vendor.credentialFields.map(({ key, label, required, secret, placeholder, hint }) => (
        <div key={key} className="grid gap-2">
          <Label htmlFor={id + key}>
            {label}
            {required && <span className="-ml-1 text-destructive">*</span>}
          </Label>
          <Input
            id={id + key}
            type={secret ? 'password' : 'text'}
            value={credentials[key] ?? ''}
            placeholder={placeholder}
            // Browsers ignore "off" for password fields, but they leave a field for a new password empty.
            autoComplete={secret ? 'new-password' : 'off'}
            autoCapitalize="none"
            spellCheck={false}
            onChange={({ target }) => props.onCredentialsChange({ ...credentials, [key]: target.value })}
          />
          {hint && <p className="text-xs text-muted-foreground">{hint}</p>}
        </div>
      ))}
      <div className="grid gap-1 text-xs text-muted-foreground">
        <p>保存时会自动试连接一次，通过后才会保存并启用。</p>
        {!isEditing && (
          <p>
            将向 AI 暴露 {vendor.tools.length} 个工具：{vendor.tools.map((tool) => tool.name).join('、')}
          </p>
        )}
      </div>
    </div>
  )
}
