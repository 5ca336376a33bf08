/*
 * Shows a page's conversation with the assistant above the page's own content in one scrolling
 * column, with an optional composer outside that column. A single conversation object made in
 * `FeatureChat` feeds the scrolling, the edit actions, the message list and the composer, so they
 * all work on the same messages. The composer's text lives in a separate store that the edit
 * actions write to, and the draft and the edits share one key taken from the page's address.
 */
import { useState, type ReactNode } from 'react'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import { pageScopeKey } from '@/chat/engine/scopeKeys'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { createComposerText } from '@/chat/screen/composer/composerText'
import { ConversationComposer } from '@/chat/screen/ConversationComposer'
import { ComposerDockProvider, useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { ChatMessageList } from '@/chat/screen/messages/ChatMessageList'
import { LoadingMoreChip } from '@/chat/screen/messages/LoadingMoreChip'
import { useConversationScroll } from '@/chat/screen/messages/useConversationScroll'
import { PageContainer } from '@/ui/page/PageContainer'
import { useDelayedFlag } from '@/ui/useDelayedFlag'
import '@/chat/screen/chat.css'

export interface FeatureChatProps {
  /** The topic of this page, which is sent to the assistant. */
  scene?: string
  /**
   * If false, the composer isn't rendered, but the conversation is still loaded and shown.
   */
  hasInput: boolean
  /** Shown above the text field. */
  quickActions?: ReactNode
  /**
   * Gets the scrolling element, and null when React detaches it. It may be called again for the
   * same element after a render, so it has to tolerate repeated calls.
   */
  scrollContainerRef?: (column: HTMLDivElement | null) => void
  /** The page's own content, below the conversation. */
  children?: ReactNode
}

/** The conversation about a page, in one column with the page's content. */
export function FeatureChat({ scene, hasInput, quickActions, scrollContainerRef, children }: FeatureChatProps) {
  const conversation = useAssistantConversation({ scene })
  // Created in a state initializer, so that the same store survives every render. A new store per
  // render would drop the text being written.
  const [composer] = useState(() => createComposerText())
  // The page's address when it was opened, so that the draft stays with this page.
  const [draftKey] = useState(() => pageScopeKey(window.location.pathname))
  // Takes the actions from a snapshot without subscribing, so typing doesn't render the whole
  // conversation again.
  const { setText, focus } = composer.getState()
  const edits = useMessageEditActions({ messages: conversation.messages, setInput: setText, focus, scope: draftKey })
  const scroll = useConversationScroll(conversation)
  // The element has two users: the scroll handling of the conversation and the page that passed
  // `scrollContainerRef`. An element takes only one ref, so this passes it on to both.
  const takeColumn = (column: HTMLDivElement | null) => {
    scroll.callbackRef(column)
    scrollContainerRef?.(column)
  }
  return (
    <ComposerDockProvider>
      <Column ref={takeColumn} conversation={conversation}>
        {children}
      </Column>
      {hasInput && (
        <ConversationComposer
          conversation={conversation}
          composer={composer}
          edits={edits}
          draftKey={draftKey}
          inputTopSlot={quickActions}
        />
      )}
    </ComposerDockProvider>
  )
}

interface ColumnProps {
  ref: (column: HTMLDivElement | null) => void
  conversation: ReturnType<typeof useAssistantConversation>
  children: ReactNode
}

/**
 * A component of its own, because the dock padding is read from below `ComposerDockProvider`.
 * `FeatureChat` renders that provider and is itself outside it.
 */
function Column({ ref, conversation, children }: ColumnProps) {
  // The note about the end of the history needs at least one message and both flags false. With 3
  // messages and `isInitializing` still true, it stays away until initializing ends.
  const { messages, hasMore, isInitializing } = conversation
  const padding = useComposerDockPadding('2rem')
  const voices = useVoicePlayback()
  // `isLoadingMore` can be undefined, which counts as not loading. The delay keeps the chip from
  // flashing up during short loads.
  const showLoadingMore = useDelayedFlag(conversation.isLoadingMore ?? false)
  return (
    <div ref={ref} className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain">
      <PageContainer maxWidth="desktop" style={padding} className="flex min-h-full flex-col gap-2.5 pt-3">
        {showLoadingMore && (
          <div className="sticky top-2 z-sticky self-center">
            <LoadingMoreChip />
          </div>
        )}
        {messages.length > 0 && !hasMore && !isInitializing && (
          <p className="py-2 text-center text-xs text-muted-foreground">没有更多消息了</p>
        )}
        {messages.length > 0 && (
          <ChatMessageList
            {...voices.listProps}
            messages={messages}
            onPermanentDelete={conversation.deleteMessage}
            onRetryVoice={conversation.retryVoice}
          />
        )}
        {children}
      </PageContainer>
    </div>
  )
}
