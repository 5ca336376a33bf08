import {
  Copy,
  ListChecks,
  NotebookPen,
  Pencil,
  Quote,
  Share2,
  TextSelect,
  Trash2,
  Undo2,
  type LucideIcon,
} from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import { buildQuotePreview } from '@/chat/engine/summaries/buildQuotePreview'
import { audibleText, isEditable, isQuotable, isRateable } from '@/chat/screen/actions/messageAbilities'
import { MessageActionButton } from '@/chat/screen/actions/MessageActionButton'
import { MessageFeedback } from '@/chat/screen/actions/MessageFeedback'
import { ReadAloudButton } from '@/chat/screen/actions/ReadAloudButton'
import { cn } from '@/ui/cn'
import { isTouchOrNarrow } from '@/ui/layout/finePointer'
import { useMenuState } from '@/ui/menus/useMenuState'
import type { ChatMessageItemProps } from '../ChatMessageItem'
import { copyMessage } from './copyMessage'
import { focusMenu } from './messageKeyboard'
import { closeOnEscape, isInOtherDialog, stopTouchPropagation, moveInWindow, overlayRoot } from './messageOverlay'
import { menuAnchor, menuPlace } from './placeMenu'
import { jottingWords, saveAsJotting } from './saveAsJotting'
import { firstWrittenText, type Point } from './textSelection'

interface MessageMenuProps {
  item: ChatMessageItemProps
  box: HTMLElement
  at: Point
  /** The text that was selected in the message when the menu was opened. */
  selectedText: string
  onSelectText: () => void
  onEdit: () => void
  onClose: () => void
}

/** The menu with all actions for one message. */
export function MessageMenu(props: MessageMenuProps) {
  const { item, box, at, onClose } = props
  const menu = useRef<HTMLDivElement>(null)
  const { closer } = useMenuState({ open: true, onOpenChange: onClose })
  useCloseOutside(menu, onClose)
  useLayoutEffect(() => {
    const element = menu.current!
    const place = () => placeWithin(element, box, at)
    const letGo = stopTouchPropagation(element)
    place()
    const giveFocusBack = focusMenu(element, box)
    document.addEventListener('selectionchange', place)
    window.addEventListener('scroll', place, true)
    window.addEventListener('resize', place)
    return () => {
      giveFocusBack()
      letGo()
      document.removeEventListener('selectionchange', place)
      window.removeEventListener('scroll', place, true)
      window.removeEventListener('resize', place)
    }
  }, [box, at])
  const { isInDialog, root } = overlayRoot(box, 'message-context-menu')
  return createPortal(
    <div
      ref={menu}
      role="toolbar"
      aria-label="消息操作"
      data-menu="context"
      data-surface="overlay"
      // Keeps a press from taking the focus, which would end the selection that the user wants to copy.
      onMouseDown={(event) => event.preventDefault()}
      onContextMenu={(event) => event.preventDefault()}
      className={cn(
        'fixed top-0 left-0 flex max-w-[calc(100vw-16px)] flex-wrap justify-center rounded-card px-2 py-1.5 select-none',
        // Opaque in a dialog: inside a translucent element, browsers don't blur what is behind a second one.
        isInDialog ? 'z-sheet bg-popover' : 'z-dock',
      )}
    >
      {closer}
      <Actions {...props} item={item} />
    </div>,
    root,
  )
}

function placeWithin(menu: HTMLElement, box: HTMLElement, at: Point): void {
  const { width, height } = menu.getBoundingClientRect()
  const window = { width: document.documentElement.clientWidth, height: innerHeight }
  moveInWindow(menu, menuPlace(menuAnchor(box, at), { width, height }, window, isTouchOrNarrow()))
}

function useCloseOutside(menu: { current: HTMLElement | null }, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    const press = ({ target }: Event) => {
      if (menu.current?.contains(target as Node) || isInOtherDialog(target, menu.current)) return
      if (!isTouchOrNarrow()) getSelection()?.removeAllRanges()
      close()
    }
    document.addEventListener('pointerdown', press, true)
    const stopListening = closeOnEscape(menu.current!, () => close())
    return () => {
      document.removeEventListener('pointerdown', press, true)
      stopListening()
    }
  }, [menu])
}

function Actions({ item, box, selectedText, onSelectText, onEdit, onClose }: MessageMenuProps) {
  const { message, showInlineFeedback = true, disableFeedback = false, canDelete = true } = item
  const { onQuote, onEnterSelection, onShareToGroup, onStartMultiSelect, onRecall, onDelete } = item
  const { id, role } = message
  const isSystem = role === 'system'
  const onShare = onEnterSelection ?? onShareToGroup
  const text = disableFeedback ? '' : audibleText(message)
  const canRate = isRateable(message)
  /** Only a message that is on the server can be shared and rated. */
  const isStored = !message.sending && !isClientOnlyMessageId(id)
  const entry = (Icon: LucideIcon, label: string, act: () => void, extra = {}) => (
    <MessageActionButton
      label={label}
      caption={label}
      onClick={() => {
        act()
        onClose()
      }}
      {...extra}
    >
      <Icon aria-hidden />
    </MessageActionButton>
  )
  return (
    <>
      {onQuote &&
        isQuotable(message) &&
        entry(Quote, '引用', () => onQuote(buildQuotePreview(message, item.quoteAuthorName)))}
      {onShare && !isSystem && isStored && entry(Share2, '分享', () => onShare(message), { title: '分享到群' })}
      {onStartMultiSelect && !isSystem && entry(ListChecks, '多选', () => onStartMultiSelect(message))}
      {!disableFeedback && !showInlineFeedback && canRate && isStored && <MessageFeedback message={message} isInMenu />}
      {text && !(showInlineFeedback && canRate) && (
        <ReadAloudButton messageId={id} content={text} isInMenu onAction={onClose} />
      )}
      <MessageActionButton
        label="复制"
        caption="复制"
        onClick={() => void copyMessage(message, box, selectedText).then((isCopied) => isCopied && onClose())}
      >
        <Copy aria-hidden />
      </MessageActionButton>
      {item.enableSaveAsNote &&
        jottingWords(message) &&
        entry(NotebookPen, '存为随记', () => void saveAsJotting(message))}
      {firstWrittenText(box) && (
        <MessageActionButton label="选择文字" caption="选择文字" onClick={onSelectText}>
          <TextSelect aria-hidden />
        </MessageActionButton>
      )}
      {(item.onEdit ?? item.onStartEdit) && isEditable(message) && (
        <MessageActionButton label="编辑" caption="编辑" onClick={onEdit}>
          <Pencil aria-hidden />
        </MessageActionButton>
      )}
      {item.canRecall && onRecall && entry(Undo2, '撤回', () => onRecall(id))}
      {canDelete && onDelete && entry(Trash2, '删除', () => onDelete(id), { isDestructive: true })}
    </>
  )
}
