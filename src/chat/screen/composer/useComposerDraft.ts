import { useEffect, useEffectEvent, useRef, useState, type RefObject } from 'react'
import { readAuthSession } from '@/auth/sessionRecord'
import {
  clearChatDraft,
  forgetSentText,
  holdWhileSending,
  markChatDraftSending,
  onChatDraftRestore,
  pruneExpiredChatDrafts,
  readChatDraft,
  saveChatDraft,
  tellMissingFiles,
  withEarlierWords,
} from '@/chat/engine/drafts/chatDrafts'

const SAVE_DELAY_MS = 300
/** So long a text may still come back from a host that doesn't tell when it has arrived. */
const SENDING_MS = 8_000
/** The returned text stands in the field by then. */
const FOCUS_DELAY_MS = 80

interface ComposerDraftOptions {
  scope: string
  text: string
  setText: (text: string) => void
  /** What is kept instead while an older message is written anew in the field. */
  interruptedText?: string
  /** Names of what is to go along. */
  files?: readonly string[]
  field: RefObject<HTMLTextAreaElement | null>
}

/**
 * Keeps what is being written, place by place, until it has arrived. Gives back how to send it: a browser that is
 * closed meanwhile finds the text again.
 */
export function useComposerDraft(options: ComposerDraftOptions) {
  const { scope, text, setText, interruptedText, files = [], field } = options
  const draftText = interruptedText ?? text
  /** The text that is on its way. */
  const [sent, setSent] = useState<string | null>(null)
  const skipsNext = useRef(false)
  const hasEntered = useRef(false)

  const enter = useEffectEvent(() => {
    const isSwitch = hasEntered.current
    hasEntered.current = true
    pruneExpiredChatDrafts()
    const draft = readChatDraft(scope)
    // It is still on its way, and what is written here now is another text.
    if (draft?.sending) saveChatDraft(scope, '')
    const kept = draft && !draft.sending ? draft.text : ''
    if (!isSwitch && (!kept || text.trim())) return
    skipsNext.current = kept !== text
    setText(kept)
    if (!draft?.files || draft.files.every((name) => files.includes(name))) return
    tellMissingFiles(draft)
    saveChatDraft(scope, kept)
  })
  const keep = useEffectEvent((place: string) => {
    // After a sign-out no draft may stay on the device.
    if (!readAuthSession()) return
    const kept = readChatDraft(place)
    // The page may be left in the same moment in which its text is sent: that is no text to go on with.
    if (draftText.trim() && !(kept?.sending && kept.text === draftText)) saveChatDraft(place, draftText, files)
  })
  useEffect(() => {
    enter()
    return () => {
      setSent(null)
      keep(scope)
    }
  }, [scope])

  const save = useEffectEvent((place: string) => saveChatDraft(place, draftText, files))
  const fileNames = files.join('\n')
  useEffect(() => {
    if (skipsNext.current) {
      skipsNext.current = false
      return
    }
    if (draftText === sent) return
    if (draftText.trim()) {
      const timer = setTimeout(() => save(scope), SAVE_DELAY_MS)
      return () => clearTimeout(timer)
    }
    // The host empties the field when it sends: then the text stays until it has arrived.
    if (sent === null) clearChatDraft(scope)
  }, [scope, draftText, sent, fileNames])

  useEffect(() => {
    const onLeave = () => keep(scope)
    const onHide = () => document.hidden && keep(scope)
    window.addEventListener('pagehide', onLeave)
    document.addEventListener('visibilitychange', onHide)
    return () => {
      window.removeEventListener('pagehide', onLeave)
      document.removeEventListener('visibilitychange', onHide)
    }
  }, [scope])

  const takeBack = useEffectEvent((returned: string, isOnlyCopy: boolean) => {
    setSent(null)
    // A field with newer words keeps them.
    if (text.trim() && !isOnlyCopy) return false
    const whole = withEarlierWords(returned, text, isOnlyCopy)
    setText(whole)
    saveChatDraft(scope, whole)
    setTimeout(() => {
      // A focus in another field stays there.
      if (field.current && document.activeElement === document.body) field.current.focus()
    }, FOCUS_DELAY_MS)
    return true
  })
  useEffect(() => onChatDraftRestore(scope, (...returned) => takeBack(...returned)), [scope])

  return async (send: () => unknown): Promise<void> => {
    if (interruptedText !== undefined) {
      await send()
      return
    }
    markChatDraftSending(scope, text, files)
    setSent(text)
    const outcome = send()
    const delivery = outcome instanceof Promise ? outcome : new Promise((resolve) => setTimeout(resolve, SENDING_MS))
    holdWhileSending(scope, delivery)
    await delivery
    // What was sent may have led to another page: then no field is there any more to let go of it.
    forgetSentText(scope, text)
    // Another one may be on its way by now.
    setSent((current) => (current === text ? null : current))
  }
}
