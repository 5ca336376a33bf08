import { useState, type ComponentProps } from 'react'
import { hasChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { ShareableChatView } from '../ShareableChatView'
import { QuickChatReference } from './QuickChatReference'
import { chatSceneOf, type ChatSessionContext } from './useChatSessionContext'

interface RecordChatProps extends Omit<ComponentProps<typeof ShareableChatView>, 'conversation' | 'inputTopSlot'> {
  sessionId: string
  scene?: string
  context: ChatSessionContext
}

/**
 * A conversation about one diary or goal. Every question is sent with the id of this record. Each record needs its own
 * React `key`.
 */
export function RecordChat({ sessionId, scene = chatSceneOf(sessionId), context, ...view }: RecordChatProps) {
  const { diary, diaryContext, goalContext, initialCard } = context
  // The record may be loaded later, but the keys must not change while the user is writing.
  const [storageKey] = useState(context.storageKey ?? sessionId)
  // If the record couldn't be loaded at the last visit, the text is stored under the session's id. An earlier release
  // always stored it there.
  const [draftKey] = useState(() => {
    const scopes = [sessionId, storageKey].map((key) => chatScopeKey({ sessionId: key }))
    return scopes.find(hasChatDraft) ?? scopes[1]
  })
  const isRecordMissing = (scene === 'diary' && !diaryContext) || (scene === 'goal' && !goalContext)
  const conversation = useAssistantConversation({
    sessionId,
    storageKey,
    // With the scene "diary" or "goal", the chat waits for the record before it loads the history. If the record was
    // deleted or can't be read, the chat would wait for ever, so it gets no scene.
    scene: isRecordMissing ? undefined : scene,
    diaryContext,
    goalContext,
    // A diary gets no card, because it is shown above the composer.
    initialCard: diary ? undefined : (initialCard ?? undefined),
  })
  return (
    <ShareableChatView
      {...view}
      conversation={{ ...conversation, hasIdeas: true }}
      draftKey={draftKey}
      inputTopSlot={diary && <QuickChatReference diary={diary} />}
    />
  )
}
