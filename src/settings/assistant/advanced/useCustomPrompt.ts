import { useState } from 'react'
import { useBusy } from '@/ui/form/useBusy'
import { changeSettings } from '../data/settingsEdits'

export interface CustomPrompt {
  text: string
  /** Written and not yet saved. */
  draft: string | undefined
  write: (text: string) => void
  isSaving: boolean
  save: () => Promise<unknown>
}

/** The user's own instructions for the assistant; they are saved by their button, not while one writes. */
export function useCustomPrompt(saved = ''): CustomPrompt {
  const [draft, setDraft] = useState<string>()
  const { isBusy: isSaving, run } = useBusy()
  const text = draft ?? saved
  return {
    text,
    draft,
    write: setDraft,
    isSaving,
    save: () =>
      run(async () => {
        const isSaved = await changeSettings({ customPrompt: text })
        // What was refused, or written meanwhile, stays in the field.
        if (isSaved) setDraft((now) => (now === text ? undefined : now))
      }),
  }
}
