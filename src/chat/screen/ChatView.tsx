import { useEffect, useState, type ReactNode } from 'react'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { cn } from '@/ui/cn'
import { SuccessToast } from '@/ui/overlays/SuccessToast'
import { GrowthInsightHeader, OrganizeDiaryButton } from './banners'
import { createComposerText } from './composer/composerText'
import { ConversationComposer, type ConversationComposerProps } from './ConversationComposer'
import { ComposerDockProvider } from './dock/ComposerDockContext'
import { JumpToLastMessage } from './dock/JumpToLastMessage'
import { ChatMessageArea, type ChatMessageAreaProps } from './messages/ChatMessageArea'
import { useConversationScroll, type ConversationScrollOptions } from './messages/useConversationScroll'
import { useMessageList } from './messages/useMessageList'
import './chat.css'

/**
 * Content from the page around the chat. A function gets `setInput`, with which it can write text into the composer.
 */
type Slot = ReactNode | ((tools: { setInput: (text: string) => void }) => ReactNode)

type OwnArea = 'edits' | 'scroll' | 'emptySlot' | 'List'
type OwnComposer = 'edits' | 'composer' | 'draftKey'

export interface ChatViewProps
  extends Omit<ChatMessageAreaProps, OwnArea>, Omit<ConversationComposerProps, OwnComposer>, ConversationScrollOptions {
  /** Key under which the draft is stored. Default: the key of the conversation. */
  draftKey?: string
  initialDraft?: string
  /** Called when the first messages, or the empty state, are shown. */
  onReady?: () => void
  showHeader?: boolean
  /** Hides the composer, for example while the diary editor is open beside the chat. */
  isComposerHidden?: boolean
  className?: string
  emptySlot?: Slot
  showProcessButton?: boolean
  onProcessDiary?: () => void
}

/** A conversation: the list of messages with the composer below it. */
export const ChatView = (props: ChatViewProps) => <ConversationView key={props.conversation.key} {...props} />

function ConversationView(props: ChatViewProps) {
  const { conversation, selectionMode = false, showHeader = true, emptySlot, onReady } = props
  const [composer] = useState(() => createComposerText(props.initialDraft))
  const { setText, focus } = composer.getState()
  const draftKey = props.draftKey ?? chatScopeKey({ sessionId: conversation.key })
  const edits = useMessageEditActions({ messages: conversation.messages, setInput: setText, focus, scope: draftKey })
  const List = useMessageList()
  const isInitializing = conversation.isInitializing || !List
  const scroll = useConversationScroll({ ...conversation, isInitializing }, props)
  useEffect(() => {
    if (!isInitializing) onReady?.()
  }, [isInitializing, onReady])

  return (
    <div className={cn('relative flex min-h-0 flex-1 flex-col', props.className)}>
      {showHeader && <GrowthInsightHeader />}
      <ComposerDockProvider>
        <ChatMessageArea
          {...props}
          List={List}
          edits={edits}
          scroll={scroll}
          emptySlot={typeof emptySlot === 'function' ? emptySlot({ setInput: setText }) : emptySlot}
        />
        <JumpToLastMessage scroll={scroll} />
        {/* Hidden instead of unmounted: the typed text must still be there after messages were selected. */}
        <div hidden={selectionMode || props.isComposerHidden}>
          <ConversationComposer {...props} draftKey={draftKey} composer={composer} edits={edits} />
        </div>
      </ComposerDockProvider>
      {props.showProcessButton && props.onProcessDiary && <OrganizeDiaryButton onClick={props.onProcessDiary} />}
      <SuccessToast {...scroll.notice} onClose={scroll.dismissNotice} />
    </div>
  )
}
