import { useId } from 'react'
import { ASSISTANT_NAME_MAX_LENGTH } from '@/services/assistantName'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Surface } from '@/ui/overlays/Surface'
import { useSettingText } from './useSettingText'

export function AssistantNameField({ name }: { name: string }) {
  const id = useId()
  const field = useSettingText(name, (text) => ({ name: text }))
  return (
    <Surface className="rounded-card px-4 pt-2.5 pb-3">
      <Label htmlFor={id} className="mb-2 block text-base font-normal md:text-sm">
        管家名字
      </Label>
      <Input id={id} placeholder="输入管家名字" maxLength={ASSISTANT_NAME_MAX_LENGTH} {...field} />
    </Surface>
  )
}
