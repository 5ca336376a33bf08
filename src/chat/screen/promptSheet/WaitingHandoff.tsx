import { Clock } from 'lucide-react'
import { useChatHandoffStore, type ChatHandoff } from './chatHandoff'

/** What was sent on another page stands at the composer until this chat is free to send it. */
export function WaitingHandoff({ sessionId }: { sessionId: string }) {
  const message = useChatHandoffStore(({ pending }) => pending)
  if (message?.targetSessionId !== sessionId) return null
  return (
    <p
      role="status"
      data-surface="raised"
      className="mb-2 flex items-center gap-1.5 rounded-card px-3 py-2 text-xs text-muted-foreground"
    >
      <Clock size={14} aria-hidden className="shrink-0" />
      <span className="shrink-0">待发送</span>
      <span className="truncate text-foreground">{wordsOf(message)}</span>
    </p>
  )
}

const wordsOf = ({ prompt, voice }: ChatHandoff): string => prompt || (voice ? '语音' : '附件')
