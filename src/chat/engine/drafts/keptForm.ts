import { useState } from 'react'
import { create } from 'zustand'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { clearChatDraft, readChatDraft, saveChatDraft } from './chatDrafts'

/**
 * What was entered into a form for something new. It outlives its page, and waits on the device as unsent messages do:
 * when the session ended in between, its owner finds the words again. Nobody else does, nor anybody after a sign-out.
 */
export function keptForm<Form extends object>(name: string) {
  const scope = `form:${name}`
  const useForm = create<{ entered?: Partial<Form> }>(() => ({}))
  onSessionEnd('traces', () => useForm.setState({ entered: undefined }))

  const read = (): Partial<Form> => {
    try {
      return JSON.parse(readChatDraft(scope)?.text ?? '{}') as Partial<Form>
    } catch {
      return {}
    }
  }
  return {
    useEntered(): Partial<Form> {
      // Not before a page asks: the code may be there before anybody has signed in.
      const [found] = useState(read)
      return useForm(({ entered }) => entered) ?? found
    },
    change(edit: (entered: Partial<Form>) => Partial<Form>): void {
      const entered = edit(useForm.getState().entered ?? read())
      useForm.setState({ entered })
      saveChatDraft(scope, JSON.stringify(entered))
    },
    /** It has become what it was written for. */
    clear(): void {
      clearChatDraft(scope)
      useForm.setState({ entered: {} })
    },
  }
}
