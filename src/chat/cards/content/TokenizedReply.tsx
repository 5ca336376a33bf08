import { chatCardStoreKey, useChatCardStore } from '@/chat/engine/cards/store'
import { parseChatTokenSegments } from '@/chat/engine/messages/chatTokens'
import { ChatCard } from '../ChatCard'
import { MessageBubble } from './MessageBubble'
import { drawUiBlock } from './uiBlockSlot'

interface TokenizedReplyProps {
  content: string
  isStreaming: boolean
  /** The reply was interrupted: dots are added to its last text. */
  isBroken?: boolean
  keepExpanded?: boolean
  initialExpanded?: boolean
  groupChat?: boolean
}

/** A reply whose text contains cards and generated interface blocks. */
export function TokenizedReply({
  content,
  isStreaming,
  isBroken = false,
  keepExpanded = false,
  initialExpanded = false,
  groupChat = false,
}: TokenizedReplyProps) {
  const segments = parseChatTokenSegments(content)
  return (
    <div className="flex w-full min-w-0 flex-col gap-2.5">
      {segments.map((segment, index) => {
        if (segment.type === 'card')
          return <CardTokenSlot key={`card-${index}`} cardType={segment.cardType} cardKey={segment.cardKey} />
        if (segment.type === 'ui')
          return (
            <div key={`ui-${index}`} className="w-full empty:hidden">
              {drawUiBlock(segment.uiId)}
            </div>
          )
        const isLast = index === segments.length - 1
        return (
          segment.content.trim() && (
            <MessageBubble
              key={`text-${index}`}
              content={isBroken && isLast ? `${segment.content.trimEnd()}...` : segment.content}
              isUser={false}
              collapsible={!isStreaming && !keepExpanded}
              isStreaming={isStreaming && isLast}
              initialExpanded={initialExpanded}
              groupChat={groupChat}
              deepLinks={!groupChat}
            />
          )
        )
      })}
    </div>
  )
}

/** The card that a reply refers to. It appears as soon as its data has arrived. */
export function CardTokenSlot({ cardType, cardKey }: { cardType: string; cardKey: string }) {
  const card = useChatCardStore(({ cards }) => cards[chatCardStoreKey(cardType, cardKey)])
  if (!card) return null
  return (
    <div className="w-full empty:hidden">
      <ChatCard card={card} inChat />
    </div>
  )
}
