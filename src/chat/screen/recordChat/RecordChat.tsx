import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import type { ChatViewProps } from '../ChatView'
import { ShareableChatView } from '../ShareableChatView'
import { QuickChatReference } from './QuickChatReference'
import { chatSceneOf, type ChatSessionContext } from './useChatSessionContext'

interface RecordChatProps extends Omit<ChatViewProps, 'conversation' | 'inputTopSlot'> {
  sessionId: string
  context: ChatSessionContext
}

/** A conversation about one diary or goal; the record goes along with every turn. Each needs a key of its own. */
export function RecordChat({ sessionId, context, ...view }: RecordChatProps) {
  const { diary, diaryContext, goalContext } = context
  const conversation = useAssistantConversation({
    sessionId,
    scene: chatSceneOf(sessionId),
    diaryContext,
    goalContext,
  })
  return (
    <ShareableChatView
      {...view}
      conversation={conversation}
      inputTopSlot={diary && <QuickChatReference diary={diary} />}
    />
  )
}
