import type { ReactNode } from 'react'
import { ChoiceAnswerProvider } from '@/chat/cards/genui/choiceAnswer'
import type { Conversation } from '@/chat/engine/Conversation'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { EndOfListMarker } from '@/ui/lists/EndOfListMarker'
import { PageContainer } from '@/ui/page/PageContainer'
import { useDelayedFlag } from '@/ui/useDelayedFlag'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { ChatInitializingIndicator, PrependedBotMessage } from '../banners'
import { useComposerDockPadding } from '../dock/ComposerDockContext'
import type { ChatMessageList, ChatMessageListProps } from './ChatMessageList'
import { FinishedReply } from './FinishedReply'
import { LoadingMoreChip } from './LoadingMoreChip'
import type { ConversationPlaces } from './useConversationPlaces'

type FromList =
  | 'emptyMessage'
  | 'emptySlot'
  | 'onShareToGroup'
  | 'onEnterSelection'
  | 'onStartMultiSelect'
  | 'onOpenImageViewer'
  | 'selectionMode'
  | 'selectedMessageIds'
  | 'onToggleSelect'
  | 'renderBeforeMessage'
  | 'renderAfterMessage'
  | 'renderBetween'
  | 'renderTail'
  | 'enableSaveAsNote'
  | 'disableFeedback'
  | 'alwaysShowTimestamp'

export interface ChatMessageAreaProps extends Pick<ChatMessageListProps, FromList> {
  conversation: Conversation
  /** Comes a little later than the rest. */
  List: typeof ChatMessageList | undefined
  edits: MessageEditActions
  places: ConversationPlaces
  /** Stands there until the first messages are known. */
  loadingSlot?: ReactNode
  prependedBotMessage?: { title?: string; content?: string }
  /** Replaces the room above the first message. */
  messageAreaClassName?: string
}

/** The part of a chat that scrolls. */
export function ChatMessageArea({
  conversation,
  List,
  edits,
  places,
  loadingSlot,
  prependedBotMessage,
  messageAreaClassName,
  ...list
}: ChatMessageAreaProps) {
  const { messages, canQuote, editMessage, deleteMessage, found } = conversation
  /** What is answered is written anew in the composer, and may be asked again; notes are put right in place. */
  const isAnswered = Boolean(conversation.regenerate)
  const padding = useComposerDockPadding('12rem')
  const voices = useVoicePlayback()
  // Asked late, they are those of the conversation as it is by then.
  const { sendQuickText, askSpoken } = useStableHandlers({
    sendQuickText: conversation.sendQuickText,
    askSpoken: conversation.askSpoken,
  })
  const convertToText = async (id: string) => {
    const recording = messages.find((message) => message.id === id)
    // It came with the recording's own card.
    const { convertVoiceToText } = await import('@/chat/engine/convertVoiceToText')
    const words = recording && (await convertVoiceToText(recording))
    if (!words) return
    try {
      // The server's copy takes the message's place in a chat; notes are written anew.
      if (isAnswered) await conversation.find?.(id)
      else await editMessage?.(id, words.content ?? '')
      await askSpoken?.(id, words.content ?? '')
    } catch (failure) {
      // The words are at the server: a second press on the button shows them.
      appLogger.warn('[Chat] 转写结果加载失败', { messageId: id, error: failureText(failure) })
    }
  }
  const deleteAndForget = async (id: string) => {
    await deleteMessage!(id)
    edits.handleDeleted(id)
  }
  // Scrolled near its start, the list asks by itself, and then holds what is being read in its place.
  const loadOlder = () => places.container.current?.dispatchEvent(new Event('scroll'))
  // Both only after a while, so that short waits show nothing.
  const showLoadingMore = useDelayedFlag(conversation.isLoadingMore ?? false)
  const isReady = List && (!conversation.isInitializing || messages.length > 0)
  const showInitializing = useDelayedFlag(!isReady, 1_000)
  const isWhole = conversation.loadMore && !conversation.hasMore && !conversation.isInitializing
  return (
    <div
      ref={places.callbackRef}
      data-cmp="ChatMessageArea"
      className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain"
    >
      {isReady && showLoadingMore && (
        <div className="sticky top-[calc(var(--header-height)+var(--safe-area-top))] z-sticky flex h-0 items-start justify-center md:top-2">
          <LoadingMoreChip />
        </div>
      )}
      <FinishedReply messages={messages} isReplying={conversation.isReplying ?? false} />
      {/* A frame of its own: a ResizeObserver hears of sizes, not of padding. */}
      <div className="flex min-h-full">
        <PageContainer
          maxWidth="desktop"
          style={padding}
          className={cn(
            'flex min-w-0 flex-col justify-end gap-2.5',
            messageAreaClassName ?? 'pt-[calc(var(--header-height)+var(--safe-area-top)+0.75rem)] md:pt-6',
          )}
        >
          {!isReady && (loadingSlot ?? (showInitializing && <ChatInitializingIndicator />))}
          {isReady && (
            <>
              {isWhole && messages.length > 0 && (
                <p className="py-2 text-center text-xs text-muted-foreground">没有更多消息了</p>
              )}
              {conversation.hasMissedOlder && (
                // On a phone the strip that tells of the lost link lies over the list's upper edge.
                <p className="flex items-center justify-center gap-2 pt-5 pb-1 text-xs text-muted-foreground md:pt-1">
                  {messages.length ? '更早的消息没有取到' : '之前的对话暂时读不到'}
                  <Button variant="secondary" size="xs" onClick={loadOlder}>
                    重试
                  </Button>
                </p>
              )}
              {prependedBotMessage && <PrependedBotMessage message={prependedBotMessage} />}
              <ChoiceAnswerProvider value={sendQuickText ?? null}>
                <List
                  enableSaveAsNote
                  maxWidthClass="max-w-[95%]"
                  {...list}
                  {...voices.listProps}
                  {...(found && {
                    renderAfterMessage: ({ id }) =>
                      id === found.lastId && (
                        // The end of the conversation keeps what was begun in its cards.
                        <div className="[&~*]:hidden!">
                          <EndOfListMarker
                            hasMore
                            margin="1000px"
                            isLoading={found.isReadingOn}
                            onReached={found.readOn}
                          />
                        </div>
                      ),
                  })}
                  // A conversation that could not be read may not be empty.
                  {...(conversation.hasMissedOlder && { emptySlot: <></> })}
                  messages={messages}
                  isAwaitingAnswer={conversation.isAwaitingAnswer}
                  onPermanentDelete={deleteMessage && deleteAndForget}
                  onStartEdit={editMessage && isAnswered ? edits.handleStartEdit : undefined}
                  onEdit={isAnswered ? undefined : editMessage}
                  editingMessageId={edits.editingMessageId}
                  onRegenerate={conversation.regenerate}
                  onRetryVoice={conversation.retryVoice}
                  onConvertToText={convertToText}
                  onQuote={canQuote ? edits.handleQuote : undefined}
                  onOpenQuotedMessage={canQuote ? places.openQuoted : undefined}
                />
              </ChoiceAnswerProvider>
            </>
          )}
        </PageContainer>
      </div>
    </div>
  )
}
