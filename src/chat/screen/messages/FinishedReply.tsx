import { useEffect, useState } from 'react'
import { describeMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'

interface FinishedReplyProps {
  messages: readonly ChatMessage[]
  isReplying: boolean
}

/** By then a screen reader has taken the text over. */
const HEARD_MS = 2_000

/** Lets a screen reader speak each reply once, when it is whole: a live region around a growing text repeats itself. */
export function FinishedReply({ messages, isReplying }: FinishedReplyProps) {
  const [wasReplying, setWasReplying] = useState(isReplying)
  const [text, setText] = useState('')
  if (wasReplying !== isReplying) {
    setWasReplying(isReplying)
    const reply = messages.filter(({ role, type }) => role === 'assistant' && type === 'bot').pop()
    setText(isReplying || !reply ? '' : markdownToPlainText(maskSecretsInText(describeMessage(reply))))
  }
  // Read line by line, the page would else say the reply twice.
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
