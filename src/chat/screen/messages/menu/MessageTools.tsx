import type { ChatMessageItemProps } from '../ChatMessageItem'
import { copyMessage } from './copyMessage'
import { MessageEditSheet } from './MessageEditSheet'
import { MessageMenu } from './MessageMenu'
import { SelectionHandles } from './SelectionHandles'
import { selectSomeText, type Caret, type Point } from './textSelection'

/** What is open on a message; only one of these at a time. */
export type MessageTool =
  | { kind: 'menu'; at: Point; caret?: Caret; selectedText: string }
  /** Handles for a text selection, which is inside the element `written`. */
  | { kind: 'selection'; written: HTMLElement }
  | { kind: 'edit' }

interface MessageToolsProps {
  tool: MessageTool
  item: ChatMessageItemProps
  box: HTMLElement
  onChange: (tool?: MessageTool) => void
}

export function MessageTools({ tool, item, box, onChange }: MessageToolsProps) {
  const { message, onEdit, onStartEdit } = item
  const close = () => onChange()
  if (tool.kind === 'selection')
    return <SelectionHandles written={tool.written} onDismiss={close} onCopy={() => void copyMessage(message, box)} />
  if (tool.kind === 'edit') return <MessageEditSheet message={message} onSave={onEdit} onClose={close} />
  return (
    <MessageMenu
      item={item}
      box={box}
      at={tool.at}
      selectedText={tool.selectedText}
      onClose={close}
      onSelectText={() => {
        const written = selectSomeText(box, tool.caret)
        onChange(written && { kind: 'selection', written })
      }}
      onEdit={() => {
        onStartEdit?.(message.id)
        onChange(onStartEdit ? undefined : { kind: 'edit' })
      }}
    />
  )
}
