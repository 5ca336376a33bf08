import { useState } from 'react'
import { useHasBackgroundWork } from '@/chat/engine/backgroundWork'
import type { Conversation } from '@/chat/engine/Conversation'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { useComposer } from '@/chat/screen/composer/ComposerContext'
import { appendPromptText } from '@/chat/screen/promptSheet/chatHandoff'
import { InspirationSheet, type InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'
import { ComposerCompanion } from '@/companion/stage/ComposerCompanion'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { COMPANION_PLACES, type CompanionPlace } from './places'
import { STARTER_CARDS } from './starterCards'
import { useCompanionFeedback } from './useCompanionFeedback'

export interface ConversationCompanionProps {
  conversation: Conversation
  isRecording: boolean
  quotedId?: string
}

/**
 * For chats about a diary, a goal or another topic. The user knows what to talk about there, so the companion gives no
 * welcome.
 */
const TOPIC_CHAT: CompanionPlace = { ideas: () => Promise.resolve(STARTER_CARDS) }
const MAIN_CHAT: CompanionPlace = {
  ...TOPIC_CHAT,
  welcome: { scope: 'assistant', message: '点我一下，看看今天有什么灵感。' },
}

const placeOf = ({ key, hasIdeas }: Conversation): CompanionPlace | undefined =>
  key === DEFAULT_CHAT_SESSION_ID ? MAIN_CHAT : hasIdeas ? TOPIC_CHAT : COMPANION_PLACES[key]

/** The companion at a conversation. It shows what happens there: it listens, thinks, replies or works. */
export function ConversationCompanion(props: ConversationCompanionProps) {
  const { conversation, isRecording, quotedId } = props
  const { text, setText, focus, isTranscribing } = useComposer()
  const [ideas, setIdeas] = useState<readonly InspirationItem[]>()
  const readId = useReadAloudStore(({ status, messageId }) => (status === 'playing' ? messageId : null))
  const isReading = useReadAloudStore(({ status }) => status !== 'idle')
  const hasBackgroundWork = useHasBackgroundWork()
  const last = conversation.messages.at(-1)
  const hasBegun = last?.role === 'assistant' && Boolean(last.content)
  useCompanionFeedback(conversation)

  const currentAction = () => {
    if (isRecording) return { action: 'listen' } as const
    if (readId) return { action: 'speak', cueId: readId } as const
    if (conversation.isReplying) return { action: hasBegun ? 'reply' : 'think' } as const
    if (isTranscribing || conversation.isUploading || conversation.isCompressing) return { action: 'think' } as const
    if (quotedId) return { action: 'quote', cueId: quotedId } as const
    if (conversation.work || hasBackgroundWork) return { action: 'work' } as const
    return {}
  }
  const place = placeOf(conversation)
  const isNew = last === undefined && !conversation.isInitializing
  return (
    <>
      <ComposerCompanion
        {...currentAction()}
        // The welcome is shown only once. So it waits while a message is read aloud or quoted: the user could overlook
        // the welcome then.
        welcome={isReading || quotedId || (place?.isForBeginners && !isNew) ? undefined : place?.welcome}
        onOpenInspiration={place && (() => void place.ideas(!isNew).then(setIdeas))}
      />
      <InspirationSheet
        open={ideas !== undefined}
        onClose={() => setIdeas(undefined)}
        items={ideas ?? []}
        onPick={({ prompt }) => {
          setIdeas(undefined)
          setText(appendPromptText(text, prompt))
          focus()
        }}
      />
    </>
  )
}
