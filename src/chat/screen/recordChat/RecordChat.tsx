import type { ComponentProps } from 'react'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { ShareableChatView } from '../ShareableChatView'
import { QuickChatReference } from './QuickChatReference'
import { chatSceneOf, type ChatSessionContext } from './useChatSessionContext'

interface RecordChatProps extends Omit<ComponentProps<typeof ShareableChatView>, 'conversation' | 'inputTopSlot'> {
  sessionId: string
  scene?: string
  context: ChatSessionContext
}

/** A conversation about one diary or goal; the record goes along with every turn. Each needs a key of its own. */
export function RecordChat({ sessionId, scene = chatSceneOf(sessionId), context, ...view }: RecordChatProps) {
  const { diary, diaryContext, goalContext, initialCard } = context
  const isRecordMissing = (scene === 'diary' && !diaryContext) || (scene === 'goal' && !goalContext)
  const conversation = useAssistantConversation({
    sessionId,
    // The history of such a scene waits for its record. One that was deleted, or can't be read now, never comes.
    scene: isRecordMissing ? undefined : scene,
    diaryContext,
    goalContext,
    // A diary stands above the composer instead.
    initialCard: diary ? undefined : (initialCard ?? undefined),
  })
  return (
    <ShareableChatView
      {...view}
      conversation={{ ...conversation, hasIdeas: true }}
      inputTopSlot={diary && <QuickChatReference diary={diary} />}
    />
  )
}
