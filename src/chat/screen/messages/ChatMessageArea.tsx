import type { ReactNode } from 'react'
import { ChoiceAnswerProvider } from '@/chat/cards/genui/choiceAnswer'
import type { Conversation } from '@/chat/engine/Conversation'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { Button } from '@/ui/form/Button'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { useDelayedFlag } from '@/ui/useDelayedFlag'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { PrependedBotMessage } from '../banners'
import { ChatMessageList, type ChatMessageListProps } from './ChatMessageList'
import { LoadingMoreChip } from './LoadingMoreChip'
import { MessageColumn } from './MessageColumn'
import { ReplyAnnouncer } from './ReplyAnnouncer'
import type { ConversationScroll } from './useConversationScroll'
import { WaitingForMessages } from './WaitingForMessages'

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
  edits: MessageEditActions
  scroll: ConversationScroll
  /** Shown until the first messages are known. */
  loadingSlot?: ReactNode
  prependedBotMessage?: { title?: string; content?: string }
  /** Replaces the padding above the first message. */
  messageAreaClassName?: string
}

/** The scrollable part of a chat, with its messages. */
export function ChatMessageArea({
  conversation,
  edits,
  scroll,
  loadingSlot,
  prependedBotMessage,
  messageAreaClassName,
  ...list
}: ChatMessageAreaProps) {
  const { messages, canQuote, editMessage, deleteMessage, found } = conversation
  /**
   * False for notes, which get no answers. Notes are edited in place. The messages of a chat are edited in the composer,
   * and sent again.
   */
  const isAnswered = Boolean(conversation.regenerate)
  const voices = useVoicePlayback()
  // These functions may be called much later, for example by a card. `useStableHandlers` then calls the latest version.
  const { sendQuickText, answerVoiceMessage } = useStableHandlers({
    sendQuickText: conversation.sendQuickText,
    answerVoiceMessage: conversation.answerVoiceMessage,
  })
  const convertToText = async (id: string) => {
    const recording = messages.find((message) => message.id === id)
    // The import can't fail: the voice message on the screen has already loaded this module.
    const { convertVoiceToText } = await import('@/chat/engine/convertVoiceToText')
    const words = recording && (await convertVoiceToText(recording))
    if (!words) return
    try {
      // Shows the recognised text: a chat loads the message from the server again, and a jotting is edited.
      if (isAnswered) await conversation.find?.(id)
      else await editMessage?.(id, words.content ?? '')
      await answerVoiceMessage?.(id, words.content ?? '')
    } catch (failure) {
      // The error is only logged: the server has the text, and another press on the button shows it.
      appLogger.warn('[Chat] 转写结果加载失败', { messageId: id, error: failureText(failure) })
    }
  }
  const deleteAndForget = async (id: string) => {
    await deleteMessage!(id)
    edits.handleDeleted(id)
  }
  // The list loads older messages itself when it is scrolled near its start, and keeps the scroll position. This event
  // makes it check again.
  const loadOlder = () => scroll.container.current?.dispatchEvent(new Event('scroll'))
  // The loading indicator appears after a delay, so that a short wait shows nothing.
  const showLoadingMore = useDelayedFlag(conversation.isLoadingMore ?? false)
  const isReady = !conversation.isInitializing || messages.length > 0
  const isWhole = conversation.loadMore && !conversation.hasMore && !conversation.isInitializing
  return (
    <div
      ref={scroll.callbackRef}
      data-cmp="ChatMessageArea"
      className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain"
    >
      {isReady && showLoadingMore && (
        <div className="sticky top-[calc(var(--header-height)+var(--safe-area-top))] z-sticky flex h-0 items-start justify-center md:top-2">
          <LoadingMoreChip />
        </div>
      )}
      <ReplyAnnouncer messages={messages} isReplying={conversation.isReplying ?? false} />
      <MessageColumn className={messageAreaClassName}>
        {!isReady && <WaitingForMessages slot={loadingSlot} />}
        {isReady && (
          <>
            {isWhole && messages.length > 0 && (
              <p className="py-2 text-center text-xs text-muted-foreground">没有更多消息了</p>
            )}
            {conversation.hasMissedOlder && (
              // More padding on phones, where the offline banner covers the upper edge of the list.
              <p className="flex items-center justify-center gap-2 pt-5 pb-1 text-xs text-muted-foreground md:pt-1">
                {messages.length ? '更早的消息没有取到' : '之前的对话暂时读不到'}
                <Button variant="secondary" size="xs" onClick={loadOlder}>
                  重试
                </Button>
              </p>
            )}
            {prependedBotMessage && <PrependedBotMessage message={prependedBotMessage} />}
            <ChoiceAnswerProvider value={sendQuickText ?? null}>
              <ChatMessageList
                enableSaveAsNote
                maxWidthClass="max-w-[95%]"
                {...list}
                {...voices.listProps}
                {...(found && {
                  renderAfterMessage: ({ id }) =>
                    id === found.lastId && (
                      // While the user reads an older part of the conversation, the messages after this part are
                      // hidden. They stay mounted, so that their cards keep their state.
                      <div className="[&~*]:hidden!">
                        <LoadMoreTrigger
                          hasMore
                          margin="1000px"
                          isLoading={found.isLoadingNewer}
                          onReached={found.loadNewer}
                        />
                      </div>
                    ),
                })}
                // If the history could not be loaded, the text "no messages" would be wrong, so it is left out.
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
                onOpenQuotedMessage={canQuote ? scroll.openQuoted : undefined}
              />
            </ChoiceAnswerProvider>
          </>
        )}
      </MessageColumn>
    </div>
  )
}
