import type { ReactNode } from 'react'
import { isGreetingId } from '@/chat/engine/messages/messageIds'
import type { ChatMessage } from '@/chat/engine/types'
import type { useChatController } from '@/chat/engine/useChatController'
import { cn } from '@/ui/cn'
import { ChatMessagesSkeleton } from '@/ui/page/ChatPageSkeleton'
import { PageContainer } from '@/ui/page/PageContainer'
import { Spinner } from '@/ui/page/Spinner'
import { ChatInitializingIndicator, PrependedBotMessage } from '../banners'
import { useComposerDockPadding } from '../dock/ComposerDockContext'
import { ChatMessageList, type ChatMessageListProps } from './ChatMessageList'

type FromList =
  | 'emptyMessage'
  | 'emptySlot'
  | 'editingMessageId'
  | 'onStartEdit'
  | 'onRegenerate'
  | 'onQuote'
  | 'onOpenQuotedMessage'
  | 'onRetryVoice'
  | 'onShareToGroup'
  | 'onEnterSelection'
  | 'onOpenImageViewer'
  | 'selectionMode'
  | 'selectedMessageIds'
  | 'onToggleSelect'
  | 'renderBeforeMessage'
  | 'renderAfterMessage'
  | 'renderTail'

export interface ChatMessageAreaProps extends Pick<ChatMessageListProps, FromList> {
  chat: ReturnType<typeof useChatController>
  /** Both only after a while, so that short waits show nothing. */
  showLoadingMore?: boolean
  showInitializing?: boolean
  /** The messages of a cloud task; the chat's own stand behind them. */
  taskMode?: boolean
  taskMessages?: readonly ChatMessage[]
  taskLoading?: boolean
  enableMessageQuote?: boolean
  prependedBotMessage?: { title?: string; content?: string }
  /** Replaces the room above the first message. */
  messageAreaClassName?: string
  /** What has to live as long as the chat, such as the composer's file inputs. */
  children?: ReactNode
}

/** The part of a chat that scrolls. */
export function ChatMessageArea({
  chat,
  showLoadingMore = false,
  showInitializing = false,
  taskMode = false,
  taskMessages = [],
  taskLoading = false,
  enableMessageQuote = false,
  prependedBotMessage,
  messageAreaClassName,
  children,
  ...list
}: ChatMessageAreaProps) {
  const padding = useComposerDockPadding('12rem')
  const messages = taskMode ? joinTaskMessages(taskMessages, chat.messages) : chat.messages
  const isTaskLoading = taskMode && taskLoading && !messages.length
  const isReady = !isTaskLoading && (taskMode || !chat.isInitializing)
  const voice = chat.getVoicePlaybackSnapshot()
  const hasHistory = messages.some(({ id }) => !isGreetingId(id))
  const canQuote = !taskMode || enableMessageQuote
  return (
    <div
      ref={chat.callbackRef}
      data-cmp="ChatMessageArea"
      className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain"
    >
      {isReady && showLoadingMore && (
        <div className="sticky top-[calc(var(--header-height)+var(--safe-area-top))] z-sticky flex h-0 justify-center md:top-2">
          <Spinner className="mt-2 text-muted-foreground" />
        </div>
      )}
      {/* A frame of its own: whoever follows the end of the list hears of sizes, not of padding. */}
      <div className="flex min-h-full">
        <PageContainer
          maxWidth="desktop"
          style={padding}
          className={cn(
            'flex min-w-0 flex-col justify-end gap-2.5',
            messageAreaClassName ?? 'pt-[calc(var(--header-height)+var(--safe-area-top)+0.75rem)] md:pt-6',
          )}
        >
          {isTaskLoading && <ChatMessagesSkeleton />}
          {!isTaskLoading && showInitializing && <ChatInitializingIndicator />}
          {isReady && (
            <>
              {!taskMode && !chat.hasMore && hasHistory && (
                <p className="py-2 text-center text-xs text-muted-foreground">没有更多消息了</p>
              )}
              {prependedBotMessage && <PrependedBotMessage message={prependedBotMessage} />}
              <ChatMessageList
                {...list}
                messages={messages}
                maxWidthClass="max-w-[95%]"
                enableSaveAsNote={!taskMode}
                disableFeedback={taskMode}
                alwaysShowTimestamp={taskMode}
                onPermanentDelete={taskMode ? undefined : chat.handleDeleteMessage}
                onStartEdit={taskMode ? undefined : list.onStartEdit}
                editingMessageId={taskMode ? null : list.editingMessageId}
                onRegenerate={taskMode ? undefined : list.onRegenerate}
                onRetryVoice={taskMode ? undefined : list.onRetryVoice}
                onQuote={canQuote ? list.onQuote : undefined}
                onOpenQuotedMessage={canQuote ? list.onOpenQuotedMessage : undefined}
                onToggleVoicePlayback={chat.toggleVoicePlayback}
                onVoiceSeek={chat.seekVoicePlayback}
                playingMessageId={voice.messageId}
                playbackProgress={voice.progress}
                playbackCurrentTime={voice.currentTime}
              />
            </>
          )}
        </PageContainer>
      </div>
      {children}
    </div>
  )
}

/** A task's own messages come first; what this device added waits behind them until the task has it. */
function joinTaskMessages(task: readonly ChatMessage[], local: readonly ChatMessage[]): readonly ChatMessage[] {
  const known = new Set(task.map(({ id }) => id))
  const added = local.filter(({ id }) => !known.has(id) && !/^(?:greeting|user-temp)-/.test(id))
  return added.length ? [...task, ...added] : task
}
