import { Fragment, useRef, useState, type ReactNode } from 'react'
import { ReplyMessageContent } from '@/chat/cards/content/ReplyMessageContent'
import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { readAloud } from '@/chat/readAloud/readAloud'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { useImageViewerStore, type ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { Spinner } from '@/ui/page/Spinner'
import { useStableHandlers } from '@/ui/useStableHandlers'
import type { ChatMessageItemProps } from './ChatMessageItem'
import { ChatMessageRow } from './ChatMessageRow'
import { MessageDeleteConfirm } from './MessageDeleteConfirm'
import { useMessagePictures } from './messagePictures'
import { useStoredRowHeights } from './useStoredRowHeights'

interface OpenImageOptions {
  aiDescriptions: string[]
  explicitIndex: number
  metadata?: ImageViewerMetadata
  metadataList: ImageViewerMetadata[]
}

type PassedOn =
  | 'onEdit'
  | 'onStartEdit'
  | 'onToggleVoicePlayback'
  | 'onVoiceSeek'
  | 'onRetryVoice'
  | 'onConvertToText'
  | 'onRegenerate'
  | 'onQuote'
  | 'onOpenQuotedMessage'
  | 'onShareToGroup'
  | 'onEnterSelection'
  | 'onStartMultiSelect'
  | 'enableSaveAsNote'
  | 'maxWidthClass'
  | 'showGoalReference'
  | 'disableFeedback'
  | 'alwaysShowTimestamp'

export interface ChatMessageListProps extends Pick<ChatMessageItemProps, PassedOn> {
  /** Oldest first. */
  messages: readonly ChatMessage[]
  isLoading?: boolean
  emptyMessage?: string
  emptySlot?: ReactNode
  onDelete?: (id: string) => void
  /** Called after the user has confirmed the deletion. Replaces `onDelete`. */
  onPermanentDelete?: (id: string) => Promise<void>
  editingMessageId?: string | null
  /** Replaces the app's own image viewer. */
  onOpenImageViewer?: (url: string, urls: string[], options: OpenImageOptions) => void
  playingMessageId?: string | null
  playbackProgress?: number
  playbackCurrentTime?: number
  onVoiceDeleted?: (id: string) => void
  selectionMode?: boolean
  selectedMessageIds?: readonly string[]
  onToggleSelect?: (id: string) => void
  renderBeforeMessage?: (message: ChatMessage) => ReactNode
  renderAfterMessage?: (message: ChatMessage) => ReactNode
  renderTail?: ReactNode
  /**
   * A reply is being generated for another tab, or for this tab before it was reloaded. It will arrive with the
   * history.
   */
  isAwaitingAnswer?: boolean
  /** An element to show before the message with this index, or at the end of the list. */
  renderBetween?: { index: number; node: ReactNode }
}

const AWAITED: ChatMessage = { id: 'awaited', role: 'assistant', type: 'bot', isStreaming: true }

const isReply = ({ role, type }: ChatMessage): boolean => role === 'assistant' && (type === 'text' || type === 'bot')

/**
 * The messages of a conversation. All of them stay mounted, however many there are, so that quotes can scroll to them
 * and cards keep their state. The list is fast because a row is rendered again only when its own message has changed.
 */
export function ChatMessageList(props: ChatMessageListProps) {
  const { messages, selectionMode = false, selectedMessageIds = [], renderBetween, onPermanentDelete } = props
  const [messageToDelete, setMessageToDelete] = useState<ChatMessage>()
  const pictures = useMessagePictures(messages)
  const handlers = useStableHandlers({
    onDelete: onPermanentDelete
      ? (id: string) => setMessageToDelete(messages.find((message) => message.id === id))
      : props.onDelete,
    onOpenImageViewer: (url: string, _: readonly string[], { explicitIndex }: { explicitIndex: number }) => {
      const { urls, descriptions, metadata: metadataList } = pictures
      const metadata = metadataList[explicitIndex]
      const aiDescriptions = descriptions.map((text) => text ?? '')
      if (props.onOpenImageViewer)
        props.onOpenImageViewer(url, urls, { aiDescriptions, explicitIndex, metadata, metadataList })
      else
        useImageViewerStore
          .getState()
          .open({ ...metadata, url, urls, index: explicitIndex, aiDescriptions, metadataList })
    },
    onToggleSelect: props.onToggleSelect,
    onEdit: props.onEdit,
    onStartEdit: props.onStartEdit,
    onToggleVoicePlayback: props.onToggleVoicePlayback,
    onVoiceSeek: props.onVoiceSeek,
    onRetryVoice: props.onRetryVoice,
    onConvertToText: props.onConvertToText,
    onRegenerate: props.onRegenerate,
    onQuote: props.onQuote,
    onOpenQuotedMessage: props.onOpenQuotedMessage,
    onShareToGroup: props.onShareToGroup,
    onEnterSelection: props.onEnterSelection,
    onStartMultiSelect: props.onStartMultiSelect,
  })

  if (props.isLoading)
    return (
      <div className="grid place-items-center py-10 text-muted-foreground">
        <Spinner />
      </div>
    )
  const emptyState = props.emptySlot ?? (
    <p className="py-10 text-center text-sm text-muted-foreground">{props.emptyMessage ?? '暂无消息'}</p>
  )
  if (!messages.length && !renderBetween) return emptyState

  const { enableSaveAsNote, maxWidthClass, showGoalReference, disableFeedback, alwaysShowTimestamp } = props
  const shared = {
    enableSaveAsNote,
    maxWidthClass,
    showGoalReference,
    disableFeedback,
    alwaysShowTimestamp,
    ...handlers,
  }
  const lastReply = messages.map(isReply).lastIndexOf(true)
  const selected = new Set(selectedMessageIds)
  const playback = { playbackProgress: props.playbackProgress, playbackCurrentTime: props.playbackCurrentTime }
  const rows = messages.map((message, index) => (
    <Fragment key={rowKeyOf(message)}>
      {props.renderBeforeMessage?.(message)}
      <ChatMessageRow
        {...shared}
        {...(message.id === props.playingMessageId && { playingMessageId: message.id, ...playback })}
        message={message}
        previousTime={index ? messageTimeOf(messages[index - 1]!) : undefined}
        isEditing={message.id === props.editingMessageId}
        imageIndex={pictures.starts.get(message.id)}
        showInlineFeedback={index === lastReply}
        isLatestMessage={index === messages.length - 1}
        selectionMode={selectionMode}
        isSelected={selected.has(message.id)}
      />
      {props.renderAfterMessage?.(message)}
    </Fragment>
  ))
  if (renderBetween)
    // The element is a sibling of the messages' rows. Inside a row it would lose its state whenever its index changes.
    rows.splice(
      renderBetween.index,
      0,
      <div key="between" inert={selectionMode} className="contents">
        {renderBetween.node}
      </div>,
    )
  return (
    <Rows>
      {rows}
      {props.isAwaitingAnswer && <ReplyMessageContent message={AWAITED} />}
      {messages.length ? props.renderTail : emptyState}
      {messageToDelete && onPermanentDelete && (
        <MessageDeleteConfirm
          // The message may have got a new id from the server since the dialog was opened.
          message={messages.find((each) => rowKeyOf(each) === rowKeyOf(messageToDelete)) ?? messageToDelete}
          onDelete={async (id) => {
            await onPermanentDelete(id)
            props.onVoiceDeleted?.(id)
            if (useReadAloudStore.getState().messageId === id) readAloud.stop()
            // If the list is empty now, the dialog has been unmounted and can't call `onClose`.
            setMessageToDelete(undefined)
          }}
          onClose={() => setMessageToDelete(undefined)}
        />
      )}
    </Rows>
  )
}

function Rows({ children }: { children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null)
  useStoredRowHeights(list)
  return (
    <div ref={list} className="flex w-full min-w-0 flex-col gap-2.5">
      {children}
    </div>
  )
}
