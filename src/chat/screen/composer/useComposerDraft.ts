import { useEffect, useEffectEvent, useRef, useState, type RefObject } from 'react'
import { readAuthSession } from '@/auth/sessionRecord'
import {
  clearChatDraft,
  forgetSentText,
  lockWhileSending,
  markChatDraftSending,
  onChatDraftRestore,
  pruneExpiredChatDrafts,
  readChatDraft,
  saveChatDraft,
  showMissingAttachments,
  prependEarlierText,
} from '@/chat/engine/drafts/chatDrafts'

/** The draft is saved at most this often while the user is typing. */
const SAVE_INTERVAL_MS = 300
/** If `send` returns no promise, the text counts as delivered after this time. */
const SENDING_MS = 8_000
/** After this time, a text that was put back into the field has been rendered, and the field gets the focus. */
const FOCUS_DELAY_MS = 80

interface ComposerDraftOptions {
  scope: string
  text: string
  setText: (text: string) => void
  /** The text that was in the field before the user began to edit an older message. It is stored in place of `text`. */
  interruptedText?: string
  /**
   * Names of the attachments that a reload would lose. They are stored with the draft, to tell the user what is
   * missing.
   */
  files?: readonly string[]
  field: RefObject<HTMLTextAreaElement | null>
}

/**
 * Stores the text of a composer as a draft, one for each `scope`, until the message has been delivered. If the browser
 * is closed before that, the user finds the text again. Returns a function that sends the text.
 */
export function useComposerDraft(options: ComposerDraftOptions) {
  const { scope, text, setText, interruptedText, files = [], field } = options
  const draftText = interruptedText ?? text
  /** The text that is being sent. */
  const [sent, setSent] = useState<string | null>(null)
  const skipNextSave = useRef(false)
  const hasRestored = useRef(false)

  const restoreDraft = useEffectEvent(() => {
    const isSwitch = hasRestored.current
    hasRestored.current = true
    pruneExpiredChatDrafts()
    const draft = readChatDraft(scope)
    // If the draft is still being sent, `saveChatDraft` moves it to another key. So the next draft can't overwrite it.
    if (draft?.sending) saveChatDraft(scope, '')
    const kept = draft && !draft.sending ? draft.text : ''
    if (!isSwitch && (!kept || text.trim())) return
    skipNextSave.current = kept !== text
    setText(kept)
    if (!draft?.files || draft.files.every((name) => files.includes(name))) return
    showMissingAttachments(draft)
    saveChatDraft(scope, kept)
  })
  const saveWhenLeft = useEffectEvent((place: string) => {
    // After a sign-out, the draft must not be stored on the device again.
    if (!readAuthSession()) return
    const kept = readChatDraft(place)
    // A text that is being sent must not be saved as a draft again. Otherwise the user would find it in the field
    // although it was sent.
    if (draftText.trim() && !(kept?.sending && kept.text === draftText)) saveChatDraft(place, draftText, files)
  })
  useEffect(() => {
    restoreDraft()
    return () => {
      setSent(null)
      saveWhenLeft(scope)
    }
  }, [scope])

  const savedAt = useRef(0)
  const save = useEffectEvent((place: string) => {
    savedAt.current = Date.now()
    saveChatDraft(place, draftText, files)
  })
  const fileNames = files.join('\n')
  useEffect(() => {
    if (skipNextSave.current) {
      skipNextSave.current = false
      return
    }
    if (draftText === sent) return
    if (draftText.trim()) {
      // The draft is also saved while the user is typing. After the session has expired, it can't be saved any more.
      const timer = setTimeout(() => save(scope), Math.max(0, savedAt.current + SAVE_INTERVAL_MS - Date.now()))
      return () => clearTimeout(timer)
    }
    // The field is also emptied when its text is sent. The draft then stays until the text has arrived.
    if (sent === null) clearChatDraft(scope)
  }, [scope, draftText, sent, fileNames])

  useEffect(() => {
    const onLeave = () => saveWhenLeft(scope)
    const onHide = () => document.hidden && saveWhenLeft(scope)
    window.addEventListener('pagehide', onLeave)
    document.addEventListener('visibilitychange', onHide)
    return () => {
      window.removeEventListener('pagehide', onLeave)
      document.removeEventListener('visibilitychange', onHide)
    }
  }, [scope])

  const restoreFailedText = useEffectEvent((failedText: string, isOnlyCopy: boolean) => {
    setSent(null)
    // The user may have written a new text meanwhile, which must not be replaced.
    if (text.trim() && !isOnlyCopy) return false
    const whole = prependEarlierText(failedText, text, isOnlyCopy)
    setText(whole)
    saveChatDraft(scope, whole)
    setTimeout(() => {
      // Doesn't take the focus from another field.
      if (field.current && document.activeElement === document.body) field.current.focus()
    }, FOCUS_DELAY_MS)
    return true
  })
  useEffect(() => onChatDraftRestore(scope, (...request) => restoreFailedText(...request)), [scope])

  return async (send: () => unknown): Promise<void> => {
    if (interruptedText !== undefined) {
      await send()
      return
    }
    markChatDraftSending(scope, text, files)
    setSent(text)
    const outcome = send()
    const delivery = outcome instanceof Promise ? outcome : new Promise((resolve) => setTimeout(resolve, SENDING_MS))
    lockWhileSending(scope, delivery)
    await delivery
    // Sending may have led to another page. This component is then unmounted, and its effects can't clear the draft.
    forgetSentText(scope, text)
    // The user may have sent another text meanwhile. `sent` then keeps that one.
    setSent((current) => (current === text ? null : current))
  }
}
