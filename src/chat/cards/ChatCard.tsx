import { Suspense, type ReactNode } from 'react'
import { Skeleton } from '@/ui/page/Skeleton'
import type { ChatCardData, ChatCardType } from '../engine/cards/types'

/** `Fields` are those of the record that the card shows, as its own component reads them. */
export interface ChatCardProps<Fields = unknown> {
  card: ChatCardData & Fields
  /** Inside a message: full width and the chat's spacing. */
  inChat?: boolean
}

type DrawCard = (props: ChatCardProps) => ReactNode

const drawings = new Map<ChatCardType, DrawCard>()

/** Binds a kind of card to what draws it: `(props) => <GoalCard {...props} />`. A lazy component keeps its code out of the first load. */
export function registerChatCard(type: ChatCardType, draw: DrawCard): void {
  drawings.set(type, draw)
}

/** Whether this release can draw the card. A newer one may know more kinds. */
export const isKnownCard = ({ type }: ChatCardData): boolean => drawings.has(type)

/** A kind that this release does not know, or a digest that is still being made, has nothing to show. */
export const hasCardToDraw = (card: ChatCardData): boolean =>
  isKnownCard(card) && (card.type !== 'daily_digest' || card.status === 'ready')

/** Any card by its kind. A kind without a component shows nothing and breaks nothing around it. */
export function ChatCard({ card, inChat = false }: ChatCardProps) {
  const draw = drawings.get(card.type)
  if (!draw) return null
  return (
    <Suspense fallback={<Skeleton className="h-24 rounded-card in-data-held:h-12" />}>
      {draw({ card, inChat })}
    </Suspense>
  )
}
