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

/** One row of a list. It is drawn again only when something of its own has changed. */
export const ChatMessageRow = memo(function ChatMessageRow(props: ChatMessageRowProps) {
  return (
    <MessageErrorBoundary message={props.message}>
      <Row {...props} />
    </MessageErrorBoundary>
  )
})

function Row({ selectionMode, isSelected, onToggleSelect, ...item }: ChatMessageRowProps) {
  const { id, role, type, content, sending, card, noticeType } = item.message
  // Neither a gap nor a time may stand for what shows nothing.
  if (type === 'card' && card && !content?.trim() && !hasCardToDraw(card))
    return isKnownCard(card) ? null : <CardMissing />
  if (role === 'system' && type !== 'card' && !noticeType)
    return <p className="mx-auto max-w-70 rounded-inner bg-fill px-3 py-1.5 text-center text-xs">{content}</p>
  // What is picked to be shared must be at the server; picked notes may also be deleted.
  const canSelect = !sending && !(item.onEnterSelection && isClientOnlyMessageId(id))
  const toggle = selectionMode && canSelect ? () => onToggleSelect?.(id) : undefined
  return (
    // One frame in both modes: a card keeps what was decided on it while messages are picked.
    <div
      className={
        selectionMode
          ? // The tick stands beside the bubble, whatever the time above it takes.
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
    // Its click reaches the row.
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
