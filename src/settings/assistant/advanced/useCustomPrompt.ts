import { useState } from 'react'
import { changeSettings } from '../data/settingsEdits'

export interface CustomPrompt {
  text: string
  /** Written and not yet saved. */
  draft: string | undefined
  write: (text: string) => void
  isSaving: boolean
  save: () => Promise<void>
}

/** The user's own instructions for the assistant; they are saved by their button, not while one writes. */
export function useCustomPrompt(saved = ''): CustomPrompt {
  const [draft, setDraft] = useState<string>()
  const [isSaving, setIsSaving] = useState(false)
  const text = draft ?? saved
  return {
    text,
    draft,
    write: setDraft,
    isSaving,
    save: async () => {
      setIsSaving(true)
      const isSaved = await changeSettings({ customPrompt: text })
      setIsSaving(false)
      // What was refused, or written meanwhile, stays in the field.
      if (isSaved) setDraft((now) => (now === text ? undefined : now))
    },
  }
}
