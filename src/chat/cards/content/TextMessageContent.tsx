import { hasChatTokens } from '@/chat/engine/messages/chatTokens'
import { isReplyExpanded } from '@/chat/engine/reply/expandedReplies'
import type { ChatMessage } from '@/chat/engine/types'
import { MessageBubble } from './MessageBubble'
import { ProactiveCardActions } from './ProactiveCardActions'
import { ProcessingSteps } from './ProcessingSteps'
import { TokenizedReply } from './TokenizedReply'

interface TextMessageContentProps {
  message: ChatMessage
  isUser?: boolean
  className?: string
  groupChat?: boolean
}

export function TextMessageContent({ message, className, groupChat, ...props }: TextMessageContentProps) {
  const { id, content = '', thinking, cardType } = message
  const isUser = props.isUser ?? message.role === 'user'
  const initialExpanded = !isUser && isReplyExpanded(id)
  if (isUser)
    return content.trim() ? <MessageBubble content={content} className={className} groupChat={groupChat} /> : null
  return (
    <div className="flex w-full min-w-0 flex-col items-start gap-2.5">
      {thinking && <ProcessingSteps {...thinking} />}
      {hasChatTokens(content) ? (
        <TokenizedReply content={content} isStreaming={false} initialExpanded={initialExpanded} />
      ) : (
        content.trim() && (
          <MessageBubble
            content={content}
            isUser={false}
            className={className}
            groupChat={groupChat}
            initialExpanded={initialExpanded}
            deepLinks={!groupChat}
          />
        )
      )}
      {cardType?.startsWith('proactive:') && <ProactiveCardActions message={message} />}
    </div>
  )
}
