import { useEffect, useEffectEvent, useId, useState } from 'react'
import { ASSISTANT_NAME_MAX_LENGTH } from '@/services/assistantName'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Surface } from '@/ui/overlays/Surface'
import { sendNameAtEnd } from '../data/settingsEdits'

/** The delay after the last key before the name is saved, so that no half-typed name is sent. */
const SAVE_DELAY_MS = 600

interface AssistantNameFieldProps {
  name: string
  onChange: (name: string) => void
}

export function AssistantNameField({ name, onChange }: AssistantNameFieldProps) {
  const id = useId()
  // The text while the user edits it. If the field showed `name`, a server response could replace the text and move the
  // cursor.
  const [draft, setDraft] = useState<string>()
  const [unsaved, setUnsaved] = useState<string>()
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
  const endPage = useEffectEvent(() => sendNameAtEnd(unsaved))
  useEffect(() => {
    const end = () => endPage()
    window.addEventListener('pagehide', end)
    return () => {
      window.removeEventListener('pagehide', end)
      saveNow()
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
          // While the user types a Chinese word, the field contains Latin letters that aren't part of the name.
          if (!(nativeEvent as InputEvent).isComposing) setUnsaved(target.value)
        }}
        onCompositionEnd={({ currentTarget }) => setUnsaved(currentTarget.value)}
        onBlur={() => {
          save()
          setDraft(undefined)
        }}
      />
    </Surface>
  )
}
