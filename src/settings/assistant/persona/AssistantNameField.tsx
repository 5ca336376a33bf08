import { useEffect, useEffectEvent, useId, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { ASSISTANT_NAME_MAX_LENGTH } from '@/services/assistantName'
import { queueAssistantSettingsUpdate } from '@/services/assistantSettingsRecord'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Surface } from '@/ui/overlays/Surface'

/** Saved a moment after the last key: half a name is none. */
const SAVE_DELAY_MS = 600

interface AssistantNameFieldProps {
  name: string
  onChange: (name: string) => void
}

export function AssistantNameField({ name, onChange }: AssistantNameFieldProps) {
  const id = useId()
  // While it is being written, no answer of the server may move the caret.
  const [draft, setDraft] = useState<string>()
  const [unsaved, setUnsaved] = useState<string>()
  const write = (written: string) => {
    setUnsaved(written)
    // Closed before the save, the app sends it at the next start. A save that works takes it out again.
    queueAssistantSettingsUpdate({ name: written }).catch((failure: unknown) =>
      appLogger.warn('[AssistantSettings] 管家名字未能留底', { error: failureText(failure) }),
    )
  }
  const save = () => {
    if (unsaved !== undefined) onChange(unsaved)
    setUnsaved(undefined)
  }
  const saveNow = useEffectEvent(save)
  useEffect(() => {
    if (unsaved === undefined) return
    const timer = setTimeout(() => saveNow(), SAVE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [unsaved])
  useEffect(() => {
    const leave = () => saveNow()
    window.addEventListener('pagehide', leave)
    return () => {
      window.removeEventListener('pagehide', leave)
      leave()
    }
  }, [])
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
          if (!(nativeEvent as InputEvent).isComposing) write(target.value)
        }}
        onCompositionEnd={({ currentTarget }) => write(currentTarget.value)}
        onBlur={() => {
          save()
          setDraft(undefined)
        }}
      />
    </Surface>
  )
}
