import { useEffect } from 'react'
import { SuccessToast } from '@/ui/overlays/SuccessToast'
import { JumpToLastMessage } from '../dock/JumpToLastMessage'
import { ChatMessageArea, type ChatMessageAreaProps } from './ChatMessageArea'
import { useConversationScroll, type ConversationScrollOptions } from './useConversationScroll'

export interface ConversationMessagesProps extends Omit<ChatMessageAreaProps, 'scroll'>, ConversationScrollOptions {
  /** Called when the first messages, or the empty state, are shown. */
  onReady?: () => void
}

/** The messages of a conversation, which the user can scroll. */
export function ConversationMessages(props: ConversationMessagesProps) {
  const { conversation, onReady } = props
  const scroll = useConversationScroll(conversation, props)
  useEffect(() => {
    if (!conversation.isInitializing) onReady?.()
  }, [conversation.isInitializing, onReady])
  return (
    <>
      <ChatMessageArea {...props} scroll={scroll} />
      <JumpToLastMessage scroll={scroll} />
      <SuccessToast {...scroll.notice} onClose={scroll.dismissNotice} />
    </>
  )
}
