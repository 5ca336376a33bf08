import { Suspense, type ReactNode } from 'react'
import { Skeleton } from '@/ui/page/Skeleton'
import type { ChatCardData, ChatCardType } from '../engine/cards/types'
import { MessageCardShell } from './MessageCardShell'

/** `Fields` are the fields of the record that the component of the card reads. */
export interface ChatCardProps<Fields = unknown> {
  card: ChatCardData & Fields
  /** The card is inside a message: it has the full width and the chat's spacing. */
  inChat?: boolean
}

type DrawCard = (props: ChatCardProps) => ReactNode

const drawings = new Map<ChatCardType, DrawCard>()

/**
 * Registers the component for a type of card: `(props) => <GoalCard {...props} />`. Use a lazy component to keep its
 * code out of the first bundle.
 */
export function registerChatCard(type: ChatCardType, draw: DrawCard): void {
  drawings.set(type, draw)
}

/** Whether this version of the app has a component for the card. The server may know more types. */
export const isKnownCard = ({ type }: ChatCardData): boolean => drawings.has(type)

/** False for a type that this version does not know, and for a digest that is still being generated. */
export const hasCardToDraw = (card: ChatCardData): boolean =>
  isKnownCard(card) && (card.type !== 'daily_digest' || card.status === 'ready')

/** For these types, the card's own component says that the record was deleted. For all others, `ChatCard` does. */
const SAYS_DELETED: ReadonlySet<ChatCardType> = new Set(['goal', 'habit', 'directory', 'webpage'])

/** Renders a card by its type. An unknown type renders nothing. */
export function ChatCard({ card, inChat = false }: ChatCardProps) {
  const draw = drawings.get(card.type)
  if (!draw) return null
  if (card.deleted && !SAYS_DELETED.has(card.type)) return <MessageCardShell deleted inChat={inChat} />
  return (
    <Suspense fallback={<Skeleton className="h-24 rounded-card in-data-held:h-12" />}>
      {draw({ card, inChat })}
    </Suspense>
  )
}
