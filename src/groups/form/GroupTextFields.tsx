import { useId } from 'react'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'

interface TextFieldProps {
  value: string
  onChange: (value: string) => void
}

const LABEL = 'text-sm'

export function GroupNameField({ value, onChange }: TextFieldProps) {
  const id = useId()
  return (
    <div className="grid gap-2">
      <label htmlFor={id} className={LABEL}>
        群名称
      </label>
      <Input
        id={id}
        value={value}
        maxLength={30}
        placeholder="例如：家庭相册"
        onChange={({ target }) => onChange(target.value)}
      />
    </div>
  )
}

export function GroupDescriptionField({ value, onChange, label }: TextFieldProps & { label: string }) {
  const id = useId()
  return (
    <div className="grid gap-2">
      <label htmlFor={id} className={LABEL}>
        {label}
      </label>
      <Textarea
        id={id}
        rows={3}
        value={value}
        maxLength={500}
        placeholder="这个小群想一起做什么？"
        className="max-h-40"
        onChange={({ target }) => onChange(target.value)}
      />
    </div>
  )
}
