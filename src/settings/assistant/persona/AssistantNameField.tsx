import { useId, useState } from 'react'
import { ASSISTANT_NAME_MAX_LENGTH } from '@/services/assistantName'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Surface } from '@/ui/overlays/Surface'

interface AssistantNameFieldProps {
  name: string
  onChange: (name: string) => void
}

export function AssistantNameField({ name, onChange }: AssistantNameFieldProps) {
  const id = useId()
  // While it is being written, no answer of the server may move the caret.
  const [draft, setDraft] = useState<string>()
  return (
    <Surface className="rounded-card px-4 pt-2.5 pb-3">
      <Label htmlFor={id} className="mb-2 block text-base font-normal md:text-sm">
        管家名字
      </Label>
      <Input
        id={id}
        value={draft ?? name}
        placeholder="输入管家名字"
        maxLength={ASSISTANT_NAME_MAX_LENGTH}
        autoComplete="off"
        onChange={({ target, nativeEvent }) => {
          setDraft(target.value)
          // The letters typed on the way to a character are no name.
          if (!(nativeEvent as InputEvent).isComposing) onChange(target.value)
        }}
        onCompositionEnd={({ currentTarget }) => onChange(currentTarget.value)}
        onBlur={() => setDraft(undefined)}
      />
    </Surface>
  )
}
