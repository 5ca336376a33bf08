import { createFormDraft } from '@/chat/engine/drafts/createFormDraft'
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

/** Empty if the user has changed nothing since the last save. */
const promptDraft = createFormDraft<Draft>('custom-prompt')

/** The user's custom instructions for the assistant. They are saved by a button, not while typing. */
export function useCustomPrompt(saved = ''): CustomPrompt {
  const { text = saved, before = saved } = promptDraft.useEntered()
  const { isBusy: isSaving, run } = useBusy()
  return {
    text,
    write: (typed) =>
      promptDraft.change((now) => {
        const known = now.before ?? saved
        // A draft that equals the saved text is removed. Otherwise it would hide later changes from other devices. During
        // a save it is kept, because the saved text is about to change.
        return typed === known && !isSaving ? {} : { text: typed, before: known }
      }),
    isSaving,
    save: () =>
      run(async () => {
        if (text === before) return
        const isSaved = await changeSettings({ customPrompt: text, customPromptBefore: before })
        const savedText = isSaved ? text : before
        // Text that was refused, or changed during the save, stays in the field.
        promptDraft.change(({ text: now = savedText }) => (now === savedText ? {} : { text: now, before: savedText }))
      }),
  }
}
