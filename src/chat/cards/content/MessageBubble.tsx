import { stripLeadingCheckMarks } from '@/markdown/stripLeadingCheckMarks'
import { cn } from '@/ui/cn'
import { FOLDED_STYLE } from '@/ui/page/foldedText'
import { ChatMarkdown } from '../ChatMarkdown'
import { ExpandToggle } from './ExpandToggle'
import { useCollapsibleMeasure } from './useCollapsibleMeasure'

/** The classes of the bubble around a text or around the status of a reply. */
export const BUBBLE_CLASS = 'w-fit min-w-0 rounded-bubble px-3.5 py-2.25 text-base'
export const ASSISTANT_BUBBLE_CLASS =
  'max-w-[95%] rounded-bl-[0.375rem] bg-(--bubble-assistant) text-(--bubble-assistant-foreground)'
export const USER_BUBBLE_CLASS = 'max-w-full rounded-br-[0.375rem] bg-(--bubble-user) text-(--bubble-user-foreground)'

interface MessageBubbleProps {
  content: string
  isUser?: boolean
  /** Shows the text unchanged, because a person wrote it. In the assistant's texts, leading check marks are removed. */
  isVerbatim?: boolean
  className?: string
  groupChat?: boolean
  /** Folds long texts, with a button that shows the rest. */
  collapsible?: boolean
  isStreaming?: boolean
  initialExpanded?: boolean
  deepLinks?: boolean
}

export function MessageBubble({
  content,
  isUser = true,
  isVerbatim = isUser,
  className,
  groupChat = false,
  collapsible = true,
  isStreaming = false,
  initialExpanded = false,
  deepLinks = false,
}: MessageBubbleProps) {
  const text = isVerbatim ? content : stripLeadingCheckMarks(content)
  const folds = !text.includes('[[card:')
  const { measureRef, isOverflowing, expandedInline, expand, collapse } = useCollapsibleMeasure({
    measureKey: text,
    enabled: collapsible && folds,
    initialExpanded,
  })
  const isFolded = isOverflowing && !expandedInline
  const person = isUser ? 'user' : 'assistant'
  const member = isUser ? 'group-self' : 'group-other'
  return (
    <div
      data-message-tail={isUser ? 'right' : 'left'}
      data-bubble-tone={groupChat ? member : person}
      className={cn(
        BUBBLE_CLASS,
        isUser ? USER_BUBBLE_CLASS : ASSISTANT_BUBBLE_CLASS,
        groupChat && 'border border-border',
        // A bubble has one sharper corner. In a group it is at the top, next to the sender's name.
        groupChat && (isUser ? 'rounded-tr-[0.375rem] rounded-br-bubble' : 'rounded-tl-[0.375rem] rounded-bl-bubble'),
        className,
      )}
    >
      <div
        style={isFolded ? FOLDED_STYLE : undefined}
        className={cn(
          // Not `overflow-hidden`: when a link in the hidden part gets the focus, the text would scroll.
          isFolded && 'overflow-clip',
        )}
      >
        <div ref={measureRef} data-folds={folds || undefined}>
          <ChatMarkdown
            content={text}
            deepLinks={deepLinks}
            showsCards={!(groupChat && isVerbatim)}
            isStreaming={isStreaming}
          />
        </div>
      </div>
      {isOverflowing && (
        <ExpandToggle
          expanded={expandedInline}
          onToggle={expandedInline ? collapse : expand}
          // Not `inline-flex`: the button would then stand in a line of text, and the bubble's height would depend on
          // the font.
          className="mt-2 flex w-fit"
        />
      )}
    </div>
  )
}
