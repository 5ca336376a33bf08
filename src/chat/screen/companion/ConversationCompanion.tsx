import { useState } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { useComposer } from '@/chat/screen/composer/ComposerContext'
import { appendPromptText } from '@/chat/screen/promptSheet/chatHandoff'
import { InspirationSheet } from '@/chat/screen/promptSheet/InspirationSheet'
import { ComposerCompanion } from '@/companion/stage/ComposerCompanion'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { STARTER_CARDS } from './starterCards'
import { useWelcome } from './useWelcome'

export interface ConversationCompanionProps {
  conversation: Conversation
  isRecording: boolean
  quotedId?: string
}

/** The companion at a conversation: it does what the conversation does. */
export function ConversationCompanion(props: ConversationCompanionProps) {
  const { conversation, isRecording, quotedId } = props
  const { text, setText, focus } = useComposer()
  const [isOpen, setIsOpen] = useState(false)
  const readId = useReadAloudStore(({ status, messageId }) => (status === 'playing' ? messageId : null))
  const last = conversation.messages.at(-1)
  const hasBegun = last?.role === 'assistant' && Boolean(last.content)

  const occasion = () => {
    if (isRecording) return { action: 'listen' } as const
    if (readId) return { action: 'speak', cueId: readId } as const
    if (conversation.isReplying) return { action: hasBegun ? 'reply' : 'think' } as const
    if (quotedId) return { action: 'quote', cueId: quotedId } as const
    if (conversation.work) return { action: 'work' } as const
    return {}
  }
  // What one could begin with belongs to the assistant's own place.
  const offersInspiration = conversation.key === DEFAULT_CHAT_SESSION_ID
  useWelcome(offersInspiration ? '点我一下，看看今天有什么灵感。' : undefined, isRecording || isOpen || Boolean(text))
  return (
    <>
      <ComposerCompanion {...occasion()} onOpenInspiration={offersInspiration ? () => setIsOpen(true) : undefined} />
      {offersInspiration && (
        <InspirationSheet
          open={isOpen}
          onClose={() => setIsOpen(false)}
          items={STARTER_CARDS}
          onPick={({ prompt }) => {
            setIsOpen(false)
            setText(appendPromptText(text, prompt))
            focus()
          }}
        />
      )}
    </>
  )
}
