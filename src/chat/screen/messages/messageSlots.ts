import type { ComponentType } from 'react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import type { ChatMessageItemProps } from './ChatMessageItem'

export interface MessageActionsProps {
  item: ChatMessageItemProps
  /** Set while the reply can be regenerated. */
  onRegenerate?: () => void
}

interface MessageSlots {
  /** The action buttons under a reply. */
  Actions: ComponentType<MessageActionsProps>
}

const slots: MessageSlots = { Actions: RegenerateButton }

/** Called once, before the first message is drawn. */
export function registerMessageSlots(parts: Partial<MessageSlots>): void {
  Object.assign(slots, parts)
}

export const messageSlots = (): Readonly<MessageSlots> => slots
