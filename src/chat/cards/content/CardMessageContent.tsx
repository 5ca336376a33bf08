import type { ChatMessage } from '@/chat/engine/types'
import { ChatCard } from '../ChatCard'
import { MessageBubble } from './MessageBubble'
import { ProcessingSteps } from './ProcessingSteps'

/** Cards that contain the message's text, so it is not shown above them. */
const WITHOUT_TEXT = ['agent_progress', 'job_question']

/** A message that consists of a card, with its text above it. */
export function CardMessageContent({ message }: { message: ChatMessage }) {
  const { card, content = '', thinking } = message
  const hasText = content.trim() && !(card && WITHOUT_TEXT.includes(card.type))
  return (
    <div className="flex w-full min-w-0 flex-col items-start gap-2.5">
      {thinking && <ProcessingSteps {...thinking} />}
      {hasText && <MessageBubble content={content} isUser={false} collapsible={false} />}
      {card && (
        <div className="w-full empty:hidden">
          <ChatCard card={card} inChat />
        </div>
      )}
    </div>
  )
}
