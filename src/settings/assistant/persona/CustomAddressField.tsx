import { useEffect, useEffectEvent, useState } from 'react'
import { Input } from '@/ui/form/Input'
import { changeSettings } from '../data/settingsEdits'

/** How the assistant addresses the user. Saved when the field loses the focus or is unmounted. */
export function CustomAddressField({ address }: { address: string }) {
  const [draft, setDraft] = useState<string>()
  const save = () => {
    const customAddress = draft?.trim()
    if (customAddress && customAddress !== address) void changeSettings({ addressMode: 'custom', customAddress })
  }
  const saveOnLeaving = useEffectEvent(save)
  useEffect(() => () => saveOnLeaving(), [])
  return (
    <div className="pr-4 pb-3 pl-15.5">
      <Input
        aria-label="自定义称呼"
        placeholder="输入自定义称呼"
        autoComplete="off"
        value={draft ?? address}
        onChange={({ target }) => setDraft(target.value)}
        onBlur={() => {
          save()
          setDraft(undefined)
        }}
      />
    </div>
  )
}
