import { useState } from 'react'
import { create } from 'zustand'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { generateUuid } from '@/core/storage/generateUuid'
import { clearChatDraft, readChatDraft, saveChatDraft } from './chatDrafts'

/**
 * What was entered into a form for something new. It outlives its page, and waits on the device as unsent messages do:
 * when the session ended in between, its owner finds the words again. Nobody else does, nor anybody after a sign-out.
 */
export function keptForm<Form extends object>(name: string) {
  const scope = `form:${name}`
  const useForm = create<{ entered?: Partial<Form> }>(() => ({}))
  const sentScope = `${scope}:sent`
  /** The last request and its name. */
  let sent: { key?: string; words?: string } | undefined
  onSessionEnd('traces', () => {
    useForm.setState({ entered: undefined })
    sent = undefined
  })

  const read = (): Partial<Form> => {
    try {
      return JSON.parse(readChatDraft(scope)?.text ?? '{}') as Partial<Form>
    } catch {
      return {}
    }
  }
  const readSent = () => {
    const [key, words] = (readChatDraft(sentScope)?.text ?? '').split('\n')
    return { key, words }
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
    /**
     * The `clientId` of a request, as `createRequestKey` gives it, and for the next run too: a page that is loaded anew
     * while its form is on the way finds the words again, and would make the same thing twice.
     */
    keyFor(request: unknown): string {
      const words = JSON.stringify(request)
      const last = (sent ??= readSent())
      const key = last.key && last.words === words ? last.key : generateUuid()
      sent = { key, words }
      saveChatDraft(sentScope, `${key}\n${words}`)
      return key
    },
    /** It has become what it was written for. */
    clear(): void {
      clearChatDraft(scope)
      // The same words once more are another one.
      clearChatDraft(sentScope)
      sent = undefined
      useForm.setState({ entered: {} })
    },
  }
}
