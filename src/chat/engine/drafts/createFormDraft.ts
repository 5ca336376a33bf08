import { useState } from 'react'
import { create } from 'zustand'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { generateUuid } from '@/core/storage/generateUuid'
import { isWithinRetryTime } from '@/services/createOnce'
import { clearChatDraft, readChatDraft, saveChatDraft } from './chatDrafts'
import { readJsonDraft } from './readJsonDraft'

/**
 * Keeps the input of a form when the user leaves its page. The input is also stored on the device as a chat draft, so
 * the same user finds it again after a reload or an expired session. A sign-out deletes it.
 */
export function createFormDraft<Form extends object>(name: string) {
  const scope = `form:${name}`
  const useForm = create<{ entered?: Partial<Form> }>(() => ({}))
  const sentScope = `${scope}:sent`
  /** The last request: its `clientId`, its content as JSON, and its time. */
  let sent: { key?: string; words?: string; at: number } | undefined
  onSessionEnd('traces', () => {
    useForm.setState({ entered: undefined })
    sent = undefined
  })

  const read = () => readJsonDraft<Partial<Form>>(scope) ?? {}
  const readSent = () => {
    const { text = '', updatedAt = 0 } = readChatDraft(sentScope) ?? {}
    const [key, words] = text.split('\n')
    return { key, words, at: updatedAt }
  }
  const lastSent = (): Partial<NonNullable<typeof sent>> => {
    sent ??= readSent()
    return isWithinRetryTime(sent.at) ? sent : {}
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
      // Read only when a page uses the form: this module may be loaded before a user has signed in.
      const [found] = useState(read)
      return useForm(({ entered }) => entered) ?? found
    },
    change(edit: (entered: Partial<Form>) => Partial<Form>): void {
      const entered = edit(useForm.getState().entered ?? read())
      useForm.setState({ entered })
      saveChatDraft(scope, JSON.stringify(entered))
      // An emptied form is abandoned. The next input is for another record, even if it is the same text.
      if (!Object.values(entered).some(Boolean)) forgetSent()
    },
    /**
     * Returns the `clientId` of a request. Like `createRequestKey`, but the same request gets the same id even after a
     * reload: the form then shows the input again, and sending it once more must not create a second record.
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
     * Returns the `clientId` of the request that this form sent before the page was reloaded. The server may already
     * have created the record. If the user then changes the input and saves again, this record has to be updated.
     * Returns undefined if the user has opened the form anew, because the input is then for another record.
     */
    sentHere(): string | undefined {
      const { key } = lastSent()
      return key && (window.history.state as { sentForm?: string } | null)?.sentForm === key ? key : undefined
    },
    /** Clears the form after the record was created. */
    clear(): void {
      clearChatDraft(scope)
      // If the user enters the same text again, it is for another record.
      forgetSent()
      useForm.setState({ entered: {} })
    },
  }
}
