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

const SAVE_DELAY_MS = 300
/** If `send` returns no promise, the text counts as delivered after this time. */
const SENDING_MS = 8_000
/** After this time the returned text has been rendered in the field. */
const FOCUS_DELAY_MS = 80

interface ComposerDraftOptions {
  scope: string
  text: string
  setText: (text: string) => void
  /** The text that was in the field before the user began to edit an older message. It is stored in place of `text`. */
  interruptedText?: string
  /** Names of the attachments that a reload would lose. */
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
    // If the draft is still being sent, saving an empty text moves it aside, so that a new text doesn't overwrite it.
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
    // After a sign-out no draft may stay on the device.
    if (!readAuthSession()) return
    const kept = readChatDraft(place)
    // If the page is left just when its text is sent, that text must not become an ordinary draft again.
    if (draftText.trim() && !(kept?.sending && kept.text === draftText)) saveChatDraft(place, draftText, files)
  })
  useEffect(() => {
    restoreDraft()
    return () => {
      setSent(null)
      saveWhenLeft(scope)
    }
  }, [scope])

  const save = useEffectEvent((place: string) => saveChatDraft(place, draftText, files))
  const fileNames = files.join('\n')
  useEffect(() => {
    if (skipNextSave.current) {
      skipNextSave.current = false
      return
    }
    if (draftText === sent) return
    if (draftText.trim()) {
      const timer = setTimeout(() => save(scope), SAVE_DELAY_MS)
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

  const restoreFailedText = useEffectEvent((returned: string, isOnlyCopy: boolean) => {
    setSent(null)
    // If the field has a newer text, the returned text doesn't replace it.
    if (text.trim() && !isOnlyCopy) return false
    const whole = prependEarlierText(returned, text, isOnlyCopy)
    setText(whole)
    saveChatDraft(scope, whole)
    setTimeout(() => {
      // Doesn't take the focus from another field.
      if (field.current && document.activeElement === document.body) field.current.focus()
    }, FOCUS_DELAY_MS)
    return true
  })
  useEffect(() => onChatDraftRestore(scope, (...returned) => restoreFailedText(...returned)), [scope])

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
    // Another text may be being sent by now.
    setSent((current) => (current === text ? null : current))
  }
}
