import { useState } from 'react'
import { describeMessage } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'

interface FinishedReplyProps {
  messages: readonly ChatMessage[]
  isReplying: boolean
}

/** Lets a screen reader speak each reply once, when it is whole: a live region around a growing text repeats itself. */
export function FinishedReply({ messages, isReplying }: FinishedReplyProps) {
  const [wasReplying, setWasReplying] = useState(isReplying)
  const [text, setText] = useState('')
  if (wasReplying !== isReplying) {
    setWasReplying(isReplying)
    const reply = messages.filter(({ role, type }) => role === 'assistant' && type === 'bot').pop()
    setText(isReplying || !reply ? '' : maskSecretsInText(describeMessage(reply)))
  }
  return (
    <p aria-live="polite" className="sr-only">
      {text}
    </p>
  )
}
