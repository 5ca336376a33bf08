import type { ComponentType } from 'react'
import { RegenerateButton } from '@/chat/cards/content/RegenerateButton'
import type { ChatMessageItemProps } from './ChatMessageItem'

export interface MessageActionsProps {
  item: ChatMessageItemProps
  /** Given while the reply can be asked for again. */
  onRegenerate?: () => void
}

interface MessageSlots {
  /** What can be done with a reply, under it. */
  Actions: ComponentType<MessageActionsProps>
}

const slots: MessageSlots = { Actions: ({ onRegenerate }) => RegenerateButton(onRegenerate) }

/** Called once, before the first message is drawn. */
export function registerMessageSlots(parts: Partial<MessageSlots>): void {
  Object.assign(slots, parts)
}

export const messageSlots = (): Readonly<MessageSlots> => slots
