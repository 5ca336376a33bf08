import { chatCardStoreKey, useChatCardStore } from '@/chat/engine/cards/store'
import { parseChatTokenSegments } from '@/chat/engine/messages/chatTokens'
import { ChatCard } from '../ChatCard'
import { MessageBubble } from './MessageBubble'
import { drawUiBlock } from './uiBlockSlot'

interface TokenizedReplyProps {
  content: string
  isStreaming: boolean
  /** It broke off: its last words end in dots. */
  isBroken?: boolean
  keepExpanded?: boolean
  initialExpanded?: boolean
  groupChat?: boolean
}

/** A reply in which cards and generated blocks stand between the words. */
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

/** The card that a reply refers to; it fills its place whenever it arrives. */
export function CardTokenSlot({ cardType, cardKey }: { cardType: string; cardKey: string }) {
  const card = useChatCardStore(({ cards }) => cards[chatCardStoreKey(cardType, cardKey)])
  if (!card) return null
  return (
    <div className="w-full empty:hidden">
      <ChatCard card={card} inChat />
    </div>
  )
}
