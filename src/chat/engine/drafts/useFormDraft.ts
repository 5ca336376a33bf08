import { useContext, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { ReadPlaceContext } from '@/core/navigation/usePageKey'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import { changedFields } from '@/services/changedFields'
import { useBusy } from '@/ui/form/useBusy'
import { clearChatDraft, readChatDraft, saveChatDraft } from './chatDrafts'
import { readJsonDraft } from './readJsonDraft'

interface StoredInput<Form> {
  /** The fields that the user has changed. */
  entered: Partial<Form>
  /** The content of the same fields before. */
  before: Partial<Form>
}

interface FormDraft extends ReturnType<typeof useBusy> {
  /**
   * Like `run`, but it doesn't ignore further calls, and it rejects if `work` fails. For a form in which the user can
   * already enter the next record while the last one is being saved.
   */
  keepUntilDone: (work: () => Promise<unknown>) => Promise<void>
  discard: () => void
}

/**
 * The input that is being saved, for each form. It stays stored until the server has it. If the user opens the form again
 * in the meantime, the form must neither show this input nor delete it.
 */
const beingSaved = new Map<string, string>()
onSessionEnd('traces', () => beingSaved.clear())

const readInput = (scope: string): string | undefined => readChatDraft(scope)?.text

/** The toast that says that the input is kept. It is closed when the user sees the input again. */
const KEPT = 'form-input-kept'

/**
 * Stores the input of a form on the device while the user is typing. The input is deleted when it has been saved, or
 * when the user closes the form. It is kept when the page is reloaded, when the session expires, and when the user
 * leaves the page, even if saving fails after that. The same user then finds it in the form the next time.
 *
 * In the first render, `form` must have the content of the record, or the defaults of a new one. `setForm` gets the
 * whole form. If a new record begins with a suggested title, pass this title as `recordId`. Otherwise the input for
 * another new record would replace it.
 *
 * Save the form with the returned `run`, which works like that of `useBusy`.
 *
 * A form that isn't in a sheet may disappear because the user opens another record beside it. With `isReplaceable`, the
 * input is then kept too. Call `discard` before the user closes such a form.
 *
 * The stored input isn't encrypted, so a form with a password, a token or a key must not use this.
 */
export function useFormDraft<Form extends object>(
  name: string,
  recordId: string | undefined,
  form: Form,
  setForm: (form: Form) => void,
  isReplaceable = false,
): FormDraft {
  const [scope] = useState(`form:${name}:${recordId ?? 'new'}`)
  const [opened] = useState(form)
  const [owner] = useState(getDataOwner)
  /** The input that the form had when it was closed. Undefined while the form is open. */
  const closedWith = useRef<string>(undefined)
  /** The input that the user has saved or discarded last, or is saving. */
  const saved = useRef<string>(undefined)
  const readPlace = useContext(ReadPlaceContext)
  const { isBusy, run } = useBusy()

  const entered = changedFields(opened, form)
  const stored: StoredInput<Form> = { entered, before: changedFields(form, opened) }
  /** Empty if the user has changed nothing. */
  const input = Object.keys(entered).length ? JSON.stringify(stored) : ''

  const keep = () => {
    // When the session has ended, the input is already stored for its user. Another user must not find it.
    if (!input || getDataOwner() !== owner) return
    // Stored again, because the same form in another tab may have deleted or replaced it.
    saveChatDraft(scope, input)
    toast.info('内容还没保存，下次打开时还在', { id: KEPT })
  }
  const forget = () => {
    if (readInput(scope) === input) clearChatDraft(scope)
  }

  const restore = useEffectEvent(() => {
    const kept = readJsonDraft<StoredInput<Form>>(scope)
    if (!kept || readInput(scope) === beingSaved.get(scope)) return
    toast.dismiss(KEPT)
    setForm({ ...opened, ...kept.entered })
    const changes = Object.keys(changedFields(opened, kept.entered))
    if (!recordId || !changes.length) return
    const options = { id: scope, action: { label: '放弃', onClick: () => setForm(opened) } }
    const changedElsewhere = changedFields(opened, kept.before)
    if (changes.some((field) => field in changedElsewhere))
      toast.warning('已放回你上次没保存的内容。这里后来在别处改过，保存会覆盖那次修改', options)
    else toast.info('已放回你上次没保存的内容', options)
  })
  const close = useEffectEvent((hasLeft: boolean) => {
    // The button "放弃" in this toast changes the form, which is no longer there.
    toast.dismiss(scope)
    closedWith.current = input
    if (input === saved.current) return
    if (hasLeft || isReplaceable) keep()
    else forget()
  })
  // Before the first paint, so that the user never sees the old content flash by.
  useLayoutEffect(() => {
    const place = readPlace()
    closedWith.current = undefined
    restore()
    return () => close(readPlace() !== place)
  }, [readPlace])
  useEffect(() => saveChatDraft(scope, input || (beingSaved.get(scope) ?? '')), [scope, input])

  const keepUntilDone: FormDraft['keepUntilDone'] = async (work) => {
    // The button "放弃" in this toast would put the old content back into a form that stays open after saving.
    toast.dismiss(scope)
    saved.current = input
    beingSaved.set(scope, input)
    try {
      await work()
      forget()
    } catch (failure) {
      saved.current = undefined
      // If the user has typed more before leaving, the newer input is already kept.
      const isNewest = closedWith.current === input || closedWith.current === ''
      // Without a response, the server may have saved the input. It stays stored, but isn't reported as unsaved.
      if (isNewest && !(failure instanceof UnknownOutcome)) keep()
      throw failure
    } finally {
      if (beingSaved.get(scope) === input) beingSaved.delete(scope)
    }
  }
  const discard = () => {
    saved.current = input
    forget()
  }
  return { isBusy, run: (work, failed) => run(() => keepUntilDone(work), failed), keepUntilDone, discard }
}
