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
  /** The saved text when the user started typing. */
  before: string
}

/** The draft is kept when the page is closed, so that the user finds the text again until it is saved. */
const useDraft = create<{ draft?: Draft }>(() => ({}))
endsWithSession(useDraft)
const setDraft = (change: (now?: Draft) => Draft | undefined) =>
  useDraft.setState(({ draft }) => ({ draft: change(draft) }))

/** The user's custom instructions for the assistant. They are saved by a button, not while typing. */
export function useCustomPrompt(saved = ''): CustomPrompt {
  const { draft } = useDraft()
  const { isBusy: isSaving, run } = useBusy()
  return {
    text: draft?.text ?? saved,
    write: (text) =>
      setDraft((now) => {
        const before = now?.before ?? saved
        // A draft that equals the saved text is removed. Otherwise it would hide later changes from other devices. During
        // a save it is kept, because the saved text is about to change.
        return text === before && !isSaving ? undefined : { text, before }
      }),
    isSaving,
    save: () =>
      run(async () => {
        if (!draft) return
        const { text, before } = draft
        const isSaved = await changeSettings({ customPrompt: text, customPromptBefore: before })
        const savedText = isSaved ? text : before
        // Text that was refused, or changed during the save, stays in the field.
        setDraft((now) => (now && now.text !== savedText ? { text: now.text, before: savedText } : undefined))
      }),
  }
}
