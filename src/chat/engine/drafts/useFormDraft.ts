import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { changedFields } from '@/services/changedFields'
import { clearChatDraft, saveChatDraft } from './chatDrafts'
import { readJsonDraft } from './readJsonDraft'

interface StoredDraft<Form> {
  /** The fields that the user has changed. */
  entered: Partial<Form>
  /** The content of the same fields before. */
  before: Partial<Form>
}

/**
 * Keeps the input of a form on the device while the form is open. If the session expires or the page is reloaded, the
 * same user finds the input again when the form is opened the next time. When the form is closed, the draft is deleted.
 *
 * In the first render, `form` must have the content of the record, or the defaults of a new one. `restore` gets the
 * whole form. If a new record begins with a suggested title, pass this title as `recordId`. Otherwise the draft of
 * another new record would replace it.
 *
 * Drafts aren't encrypted, so a form with a password, a token or a key must not use this.
 */
export function useFormDraft<Form extends object>(
  name: string,
  recordId: string | undefined,
  form: Form,
  restore: (form: Form) => void,
): void {
  const scope = `form:${name}:${recordId ?? 'new'}`
  const [start] = useState(form)
  const restoreDraft = useEffectEvent(() => {
    const draft = readJsonDraft<StoredDraft<Form>>(scope)
    if (!draft) return
    const { entered, before } = draft
    restore({ ...start, ...entered })
    const changedElsewhere = changedFields(start, before)
    if (recordId && Object.keys(changedFields(start, entered)).some((field) => field in changedElsewhere))
      toast.warning('已放回你上次没保存的内容。这里后来在别处改过，保存会覆盖那次修改')
  })
  // Before the first paint, so that the user never sees the old content flash by.
  useLayoutEffect(() => {
    restoreDraft()
    return () => {
      // Without a token, the form wasn't closed by the user, but because the session has expired.
      if (apiClient.getToken()) clearChatDraft(scope)
    }
  }, [scope])

  const entered = changedFields(start, form)
  const draft: StoredDraft<Form> = { entered, before: changedFields(form, start) }
  const text = Object.keys(entered).length ? JSON.stringify(draft) : ''
  useEffect(() => saveChatDraft(scope, text), [scope, text])
}
