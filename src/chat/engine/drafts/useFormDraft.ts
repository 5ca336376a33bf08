import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { readPageKey } from '@/core/navigation/usePageKey'
import { changedFields } from '@/services/changedFields'
import { useBusy } from '@/ui/form/useBusy'
import { clearChatDraft, readChatDraft, saveChatDraft } from './chatDrafts'
import { readJsonDraft } from './readJsonDraft'

interface StoredDraft<Form> {
  /** The fields that the user has changed. */
  entered: Partial<Form>
  /** The content of the same fields before. */
  before: Partial<Form>
}

/** The toast that says that the input is kept. It is closed when the user sees the input again. */
const FORM_LEFT = 'form-left'

/**
 * Keeps the input of a form on the device. If the session expires, the page is reloaded, or the user leaves the page, the
 * same user finds the input again when the form is opened the next time. When the user saves the form, or closes it
 * without leaving the page, the stored input is deleted.
 *
 * In the first render, `form` must have the content of the record, or the defaults of a new one. `restore` gets the
 * whole form. If a new record begins with a suggested title, pass this title as `recordId`. Otherwise the draft of
 * another new record would replace it.
 *
 * Use the returned `run`, which works like that of `useBusy`, to save the form. If a parent saves it, pass `isSaving`.
 * Otherwise the input of a saved record would come back if the user leaves the page during the request.
 *
 * A form that isn't in a sheet may disappear because the user opens another record beside it. With `isReplaceable`, the
 * input is then kept too. Call `discard` before the user closes such a form.
 *
 * Drafts aren't encrypted, so a form with a password, a token or a key must not use this.
 */
export function useFormDraft<Form extends object>(
  name: string,
  recordId: string | undefined,
  form: Form,
  restore: (form: Form) => void,
  isSaving = false,
  isReplaceable = false,
): ReturnType<typeof useBusy> & { discard: () => void } {
  const scope = `form:${name}:${recordId ?? 'new'}`
  const [start] = useState(form)
  const { isBusy, run } = useBusy()
  const isClosed = useRef(false)
  /** The draft that is being saved, or was saved or discarded. */
  const sent = useRef<string>(undefined)

  const entered = changedFields(start, form)
  const draft: StoredDraft<Form> = { entered, before: changedFields(form, start) }
  const text = Object.keys(entered).length ? JSON.stringify(draft) : ''

  const deleteDraft = () => {
    // A stored draft that differs is from an earlier form, whose saving has failed after it was closed.
    if (readChatDraft(scope)?.text === text) clearChatDraft(scope)
  }
  const restoreDraft = useEffectEvent(() => {
    const kept = readJsonDraft<StoredDraft<Form>>(scope)
    if (!kept) return
    toast.dismiss(FORM_LEFT)
    restore({ ...start, ...kept.entered })
    const changes = Object.keys(changedFields(start, kept.entered))
    if (!recordId || !changes.length) return
    const options = { id: scope, action: { label: '放弃', onClick: () => restore(start) } }
    const changedElsewhere = changedFields(start, kept.before)
    if (changes.some((field) => field in changedElsewhere))
      toast.warning('已放回你上次没保存的内容。这里后来在别处改过，保存会覆盖那次修改', options)
    else toast.info('已放回你上次没保存的内容', options)
  })
  const close = useEffectEvent((hasLeftPage: boolean) => {
    isClosed.current = true
    // The toast about the restored input has a button that changes this form.
    toast.dismiss(scope)
    // Without a token, the form wasn't closed by the user, but because the session has expired.
    if (!apiClient.getToken()) return
    const isKept = (hasLeftPage || isReplaceable) && !isSaving && text !== sent.current
    if (!isKept) deleteDraft()
    else if (text) toast.info('内容还没保存，下次打开时还在', { id: FORM_LEFT })
  })
  // Before the first paint, so that the user never sees the old content flash by.
  useLayoutEffect(() => {
    const page = readPageKey()
    restoreDraft()
    return () => close(readPageKey() !== page)
  }, [scope])
  useEffect(() => saveChatDraft(scope, text), [scope, text])

  const save: typeof run = (work, failed) =>
    run(async () => {
      const token = apiClient.getToken()
      sent.current = text
      // Its button would put the old content back into a form that stays open after saving.
      toast.dismiss(scope)
      try {
        await work()
        deleteDraft()
      } catch (failure) {
        sent.current = undefined
        // If the same user has left the page meanwhile, the input is kept for the next time. But a new record that the
        // server may have saved must not be created twice.
        const mayBeCreated = !recordId && failure instanceof UnknownOutcome
        if (isClosed.current && apiClient.getToken() === token && !mayBeCreated) saveChatDraft(scope, text)
        throw failure
      }
    }, failed)
  const discard = () => {
    sent.current = text
  }
  return { isBusy, run: save, discard }
}
