import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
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

/** Outlives the page: who goes back from it finds the words again, until they are saved. */
const useDraft = create<{ draft?: Draft }>(() => ({}))
endsWithSession(useDraft)
const setDraft = (change: (now?: Draft) => Draft | undefined) =>
  useDraft.setState(({ draft }) => ({ draft: change(draft) }))

/** The user's own instructions for the assistant; they are saved by their button, not while one writes. */
export function useCustomPrompt(saved = ''): CustomPrompt {
  const { draft } = useDraft()
  const { isBusy: isSaving, run } = useBusy()
  return {
    text: draft?.text ?? saved,
    write: (text) =>
      setDraft((now) => {
        const before = now?.before ?? saved
        // Put back, it is no draft that would hide what another device saves later. Other words on their way it undoes.
        return text === before && !isSaving ? undefined : { text, before }
      }),
    isSaving,
    save: () =>
      run(async () => {
        if (!draft) return
        const { text, before } = draft
        const isSaved = await changeSettings({ customPrompt: text, customPromptBefore: before })
        const stands = isSaved ? text : before
        // What was refused, or written meanwhile, stays in the field.
        setDraft((now) => (now && now.text !== stands ? { text: now.text, before: stands } : undefined))
      }),
  }
}
