import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'

interface TextFieldProps {
  value: string
  onChange: (value: string) => void
}

export const GroupNameField = ({ value, onChange }: TextFieldProps) => (
  <Field label="群名称">
    <Input
      value={value}
      maxLength={30}
      placeholder="例如：家庭相册"
      onChange={({ target }) => onChange(target.value)}
    />
  </Field>
)

export const GroupDescriptionField = ({ value, onChange, label }: TextFieldProps & { label: string }) => (
  <Field label={label}>
    <Textarea
      rows={3}
      value={value}
      maxLength={500}
      placeholder="这个小群想一起做什么？"
      className="max-h-40"
      onChange={({ target }) => onChange(target.value)}
    />
  </Field>
)
