import { Check } from 'lucide-react'
import { memo } from 'react'
import { CardMissing } from '@/chat/cards/CardMissing'
import { hasCardToDraw, isKnownCard } from '@/chat/cards/ChatCard'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { ChatMessageItem, type ChatMessageItemProps } from './ChatMessageItem'
import { MessageErrorBoundary } from './MessageErrorBoundary'

interface ChatMessageRowProps extends ChatMessageItemProps {
  selectionMode: boolean
  isSelected: boolean
  onToggleSelect?: (id: string) => void
}

/** One row of the list. It is rendered again only when its own props have changed. */
export const ChatMessageRow = memo(function ChatMessageRow(props: ChatMessageRowProps) {
  return (
    <MessageErrorBoundary message={props.message}>
      <Row {...props} />
    </MessageErrorBoundary>
  )
})

function Row({ selectionMode, isSelected, onToggleSelect, ...item }: ChatMessageRowProps) {
  const { id, role, type, content, sending, card, noticeType } = item.message
  // A card that shows nothing must leave neither a gap nor a time in the list.
  if (type === 'card' && card && !content?.trim() && !hasCardToDraw(card))
    return isKnownCard(card) ? null : <CardMissing />
  if (role === 'system' && type !== 'card' && !noticeType)
    return <p className="mx-auto max-w-70 rounded-inner bg-fill px-3 py-1.5 text-center text-xs">{content}</p>
  // Messages are selected to share them. Failed messages and greetings can't be shared, because the server doesn't have
  // them.
  const canSelect = !sending && !(item.onEnterSelection && isClientOnlyMessageId(id))
  const toggle = selectionMode && canSelect ? () => onToggleSelect?.(id) : undefined
  return (
    // The elements are the same with and without selection mode, so that a card keeps its state when the mode changes.
    <div
      className={
        selectionMode
          ? // Moves the tick down to the bubble if there is a time above it.
            cn('flex w-full items-center gap-3 has-[[data-time-line]]:*:first:mt-9', toggle && 'cursor-pointer')
          : 'contents'
      }
      onClick={toggle}
    >
      {selectionMode && <Tick isSelected={isSelected} canSelect={canSelect} />}
      <div className={selectionMode ? 'pointer-events-none min-w-0 flex-1 select-none' : 'contents'}>
        <ChatMessageItem {...item} {...(selectionMode && { showInlineFeedback: false })} />
      </div>
    </div>
  )
}

const Tick = ({ isSelected, canSelect }: { isSelected: boolean; canSelect: boolean }) =>
  canSelect ? (
    // The click bubbles up to the row, which handles it.
    <button
      type="button"
      aria-pressed={isSelected}
      aria-label={isSelected ? '取消选择' : '选择该消息'}
      className={cn(
        TOUCH_AREA,
        'grid size-6 shrink-0 place-items-center rounded-full border',
        isSelected ? 'border-primary-line bg-primary-soft text-primary' : 'border-input',
      )}
    >
      {isSelected && <Check size={14} aria-hidden />}
    </button>
  ) : (
    <span className="size-6 shrink-0" />
  )
