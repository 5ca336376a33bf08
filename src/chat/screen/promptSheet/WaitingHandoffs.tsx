/*
 * Lists the messages that wait in the hand-off store for one session; a message disappears as soon
 * as a chat takes it over, since the store then moves it from `waiting` to `sending`.
 */
import { Clock } from 'lucide-react'
import { useShallow } from 'zustand/react/shallow'
import { useChatHandoffStore, type ChatHandoff } from './chatHandoff'

/** Shows messages from other pages above the composer until this chat can send them. */
export function WaitingHandoffs({ sessionId }: { sessionId: string }) {
  // `filter` builds a new array each time. The shallow comparison keeps the earlier one while its
  // messages are unchanged.
  const messages = useChatHandoffStore(
    useShallow(({ waiting }) => waiting.filter(({ targetSessionId }) => targetSessionId === sessionId)),
  )
  if (!messages.length) return null
  return (
    <div
      role="status"
      data-surface="raised"
      className="mb-2 grid max-h-32 grid-cols-1 gap-1 overflow-y-auto rounded-card px-3 py-2 text-xs text-muted-foreground"
    >
      {messages.map((message) => (
        <p key={message.nonce} className="flex items-center gap-1.5">
          <Clock size={14} aria-hidden className="shrink-0" />
          <span className="shrink-0">待发送</span>
          <span className="truncate text-foreground">{wordsOf(message)}</span>
        </p>
      ))}
    </div>
  )
}

/**
 * Without text or recording there must be attachments, because `queueChatHandoff` refuses an empty
 * message.
 */
const wordsOf = ({ prompt, voice }: ChatHandoff): string => prompt || (voice ? '语音' : '附件')
