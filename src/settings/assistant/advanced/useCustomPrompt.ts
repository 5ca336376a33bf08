import { useState } from 'react'
import { useBusy } from '@/ui/form/useBusy'
import { changeSettings } from '../data/settingsEdits'

export interface CustomPrompt {
  text: string
  write: (text: string) => void
  isSaving: boolean
  save: () => Promise<unknown>
}

interface Draft {
  text: string
  /** What stood there when the user began to write. */
  before: string
}

/** The user's own instructions for the assistant; they are saved by their button, not while one writes. */
export function useCustomPrompt(saved = ''): CustomPrompt {
  const [draft, setDraft] = useState<Draft>()
  const { isBusy: isSaving, run } = useBusy()
  return {
    text: draft?.text ?? saved,
    write: (text) => setDraft((now) => ({ text, before: now?.before ?? saved })),
    isSaving,
    save: () =>
      run(async () => {
        if (!draft) return
        const { text, before } = draft
        const isSaved = await changeSettings({ customPrompt: text, customPromptBefore: before })
        // What was refused, or written meanwhile, stays in the field.
        if (isSaved) setDraft((now) => (now && now.text !== text ? { text: now.text, before: text } : undefined))
      }),
  }
}
