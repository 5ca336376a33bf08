import { useEffect, useState } from 'react'
import { describeMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'

interface ReplyAnnouncerProps {
  messages: readonly ChatMessage[]
  isReplying: boolean
}

/** How long the text stays on the page. By then, a screen reader has noticed it. */
const HEARD_MS = 2_000

/**
 * Makes a screen reader announce each reply once, when it is complete. A live region around the streaming text would
 * announce it again and again.
 */
export function ReplyAnnouncer({ messages, isReplying }: ReplyAnnouncerProps) {
  const [wasReplying, setWasReplying] = useState(isReplying)
  const [text, setText] = useState('')
  if (wasReplying !== isReplying) {
    setWasReplying(isReplying)
    const reply = messages.filter(({ role, type }) => role === 'assistant' && type === 'bot').pop()
    setText(isReplying || !reply ? '' : markdownToPlainText(maskSecretsInText(describeMessage(reply))))
  }
  // Removes the text again. Otherwise a user who reads the page line by line would hear the reply twice.
  useEffect(() => {
    const timer = text && setTimeout(() => setText(''), HEARD_MS)
    return () => clearTimeout(timer || undefined)
  }, [text])
  return (
    <p aria-live="polite" className="sr-only">
      {text}
    </p>
  )
}
