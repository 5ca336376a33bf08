import { lazy, Suspense, useState, type MouseEvent, type ReactNode, type TouchEvent } from 'react'
import { buildQuotePreview } from '@/chat/engine/summaries/buildQuotePreview'
import { isQuotable } from '@/chat/screen/actions/messageAbilities'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { cn } from '@/ui/cn'
import { isTouchOrNarrow } from '@/ui/layout/finePointer'
import { earlyToast } from '@/ui/overlays/earlyToast'
import type { ChatMessageItemProps } from '../ChatMessageItem'
import { handleMessageKey, makeTabStop } from './messageKeyboard'
import type { MessageTool } from './MessageTools'
import { followTouch, isHeld, wasJustPinched } from './MessageTouch'
import { SwipeToQuoteHint } from './SwipeToQuoteHint'
import {
  caretAt,
  clearForeignSelection,
  isOperated,
  ownRangeIn,
  rangeIn,
  selectSentence,
  type Point,
} from './textSelection'

const loadTools = async () => ({ default: (await import('./MessageTools')).MessageTools })
const MessageTools = lazy(loadTools)

/** Closes what is open on another message: there is only one menu in the whole app. */
let closeOther: () => void = () => undefined

interface MessageBoxProps {
  item: ChatMessageItemProps
  className: string
  children: ReactNode
}

/**
 * Wraps the content of a message and handles clicks, touches and keys on it. To keep the rows light, the menu, the
 * selection handles and the edit sheet are created only when they are opened.
 */
export function MessageBox({ item, className, children }: MessageBoxProps) {
  const [open, setOpen] = useState<{ box: HTMLElement; tool: MessageTool }>()
  /** How far the message is swiped aside; 0 while it moves back. */
  const [swipe, setSwipe] = useState<number>()
  const { message, onQuote, quoteAuthorName } = item

  const show = async (box: HTMLElement, tool: MessageTool) => {
    try {
      await loadTools()
    } catch (failure) {
      // If the menu's code can't be loaded, the menu isn't opened. Otherwise the whole message would be replaced by an
      // error text.
      appLogger.warn('[Chat] 消息菜单加载失败', { error: failureText(failure) })
      earlyToast.error('菜单还没有取到，联网后再试', { id: 'message-menu' })
      return
    }
    closeOther()
    closeOther = () => setOpen(undefined)
    setOpen({ box, tool })
  }
  const openMenu = (box: HTMLElement, at: Point) => {
    const caret = caretAt(at)
    const selectedText = ownRangeIn(box)?.toString().trim() ?? ''
    void show(box, { kind: 'menu', at, selectedText, caret: caret && box.contains(caret.node) ? caret : undefined })
  }
  const hasMenu = open?.tool.kind === 'menu'

  const handleTouchStart = (event: TouchEvent<HTMLDivElement>) => {
    const box = event.currentTarget
    if (!isFromHere(event) || !isTouchOrNarrow()) return
    loadTools().catch(() => undefined)
    const canQuote = onQuote && isQuotable(message) && !isGallery(item)
    followTouch(event.nativeEvent, {
      box,
      onQuote: canQuote ? () => onQuote(buildQuotePreview(message, quoteAuthorName)) : undefined,
      onMenu: (at) => openMenu(box, at),
      onSwipe: setSwipe,
      onSelect: (written) => void show(box, { kind: 'selection', written }),
    })
  }
  /** Handles `contextmenu`, which is a right click, or on phones a long press that the browser has detected. */
  const handleContextMenu = (event: MouseEvent<HTMLDivElement>) => {
    const box = event.currentTarget
    if (!isFromHere(event)) return
    if (isTouchOrNarrow()) {
      // Text that the browser has selected gets the browser's own menu. During a long press, the app removes this
      // selection and opens the menu of the message instead.
      if (isHeld(box)) clearForeignSelection(box)
      else if (rangeIn(box) && !ownRangeIn(box)) {
        setOpen(undefined)
        return
      }
    }
    event.preventDefault()
    if (wasJustPinched() || (hasMenu && isTouchOrNarrow())) return
    openMenu(box, { x: event.clientX, y: event.clientY })
  }
  const handleDoubleClick = (event: MouseEvent<HTMLDivElement>) => {
    if (!isFromHere(event) || isTouchOrNarrow() || isOperated(event.target)) return
    event.preventDefault()
    const at = { x: event.clientX, y: event.clientY }
    const caret = caretAt(at)
    if (caret) selectSentence(caret, event.currentTarget)
    openMenu(event.currentTarget, at)
  }

  return (
    <div
      data-message-stop
      tabIndex={item.isLatestMessage === false ? -1 : 0}
      onFocus={makeTabStop}
      onKeyDown={handleMessageKey}
      className={cn(
        className,
        'scroll-mt-24 scroll-mb-36 rounded-card',
        // Turns off the phone's own menu for links and pictures.
        '[-webkit-touch-callout:none]',
        onQuote && 'touch-pan-y',
        swipe === 0 && 'transition-transform duration-base ease-out',
        hasMenu && '[&_[data-bubble-tone]]:ring-[1.5px] [&_[data-bubble-tone]]:ring-primary-line',
      )}
      style={swipe ? { transform: `translateX(${swipe}px)` } : undefined}
      onTouchStart={handleTouchStart}
      onContextMenu={handleContextMenu}
      onDoubleClick={handleDoubleClick}
    >
      {children}
      {swipe !== undefined && <SwipeToQuoteHint canSwipe swipeX={swipe} />}
      {open && (
        <Suspense>
          <MessageTools {...open} item={item} onChange={(tool) => setOpen(tool && { ...open, tool })} />
        </Suspense>
      )}
    </div>
  )
}

/**
 * Whether an event is meant for this message. React also sends it the events of its menu and sheets, which are
 * elsewhere in the DOM. And a press on the drag handle of a todo is meant for the todo.
 */
const isFromHere = ({ currentTarget, target }: MouseEvent | TouchEvent): boolean =>
  currentTarget.contains(target as Node) && !(target as Element).closest('button.cursor-grab')

/** Whether the message has several pictures, in a strip that scrolls sideways. It can't be swiped then. */
const isGallery = ({ message }: ChatMessageItemProps): boolean =>
  message.type === 'image' ? (message.imageUrls?.length ?? 0) > 1 : (message.mediaItems?.length ?? 0) > 1
