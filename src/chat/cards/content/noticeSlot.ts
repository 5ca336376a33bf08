import type { ReactNode } from 'react'
import type { ChatMessage } from '@/chat/engine/types'

type DrawNotice = (message: ChatMessage) => ReactNode

let draw: DrawNotice | undefined

/**
 * Registers the card that shows notifications in the chat. The card belongs to the home page, which the chat can't
 * import. Without this card, a notification is shown as plain text.
 */
export function registerNotice(drawCard: DrawNotice): void {
  draw = drawCard
}

export const drawNotice: DrawNotice = (message) => draw?.(message)
