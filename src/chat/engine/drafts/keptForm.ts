import { useState } from 'react'
import { create } from 'zustand'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { generateUuid } from '@/core/storage/generateUuid'
import { mayBeSame } from '../send/storeOnce'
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
  let sent: { key?: string; words?: string; at: number } | undefined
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
    const { text = '', updatedAt = 0 } = readChatDraft(sentScope) ?? {}
    const [key, words] = text.split('\n')
    return { key, words, at: updatedAt }
  }
  const lastSent = (): Partial<NonNullable<typeof sent>> => {
    sent ??= readSent()
    return mayBeSame(sent.at) ? sent : {}
  }
  const noteSent = (key: string, words: string) => {
    sent = { key, words, at: Date.now() }
    saveChatDraft(sentScope, `${key}\n${words}`)
  }
  const forgetSent = () => {
    sent = undefined
    clearChatDraft(sentScope)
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
      // Emptied, it is given up: what is written next is another one, also in the same words.
      if (!Object.values(entered).some(Boolean)) forgetSent()
    },
    /**
     * The `clientId` of a request, as `createRequestKey` gives it, and for the next run too: a page that is loaded anew
     * while its form is on the way finds the words again, and would make the same thing twice.
     */
    keyFor(request: unknown): string {
      const words = JSON.stringify(request)
      const last = lastSent()
      const key = last.key && last.words === words ? last.key : generateUuid()
      noteSent(key, words)
      window.history.replaceState({ ...(window.history.state as object | null), sentForm: key }, '')
      return key
    },
    /**
     * The name of what this page had sent before it was loaded anew: with other words it is the same thing, put right.
     * A form that is opened again by a press is another one.
     */
    sentHere(): string | undefined {
      const { key } = lastSent()
      return key && (window.history.state as { sentForm?: string } | null)?.sentForm === key ? key : undefined
    },
    /** It has become what it was written for. */
    clear(): void {
      clearChatDraft(scope)
      // The same words once more are another one.
      forgetSent()
      useForm.setState({ entered: {} })
    },
  }
}
