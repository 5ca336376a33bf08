import { Check } from 'lucide-react'
import { memo } from 'react'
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
  const { id, role, type, content, sending } = item.message
  if (role === 'system' && type !== 'card')
    return <p className="mx-auto max-w-70 rounded-inner bg-fill px-3 py-1.5 text-center text-xs">{content}</p>
  if (!selectionMode) return <ChatMessageItem {...item} />
  const toggle = sending ? undefined : () => onToggleSelect?.(id)
  return (
    <div className={cn('flex w-full items-center gap-3', toggle && 'cursor-pointer')} onClick={toggle}>
      {sending ? (
        <span className="size-6 shrink-0" />
      ) : (
        // Its click reaches the row.
        <button
          type="button"
          aria-pressed={isSelected}
          aria-label={isSelected ? '取消选择' : '选择该消息'}
          className={cn(
            TOUCH_AREA,
            'grid size-6 shrink-0 place-items-center rounded-full border',
            isSelected ? 'border-transparent bg-action text-action-foreground' : 'border-input',
          )}
        >
          {isSelected && <Check size={14} aria-hidden />}
        </button>
      )}
      <div className="pointer-events-none min-w-0 flex-1 select-none">
        <ChatMessageItem {...item} />
      </div>
    </div>
  )
}
