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
import { useConversationPlaces, type PlaceOptions } from './messages/useConversationPlaces'
import { useMessageList } from './messages/useMessageList'
import './chat.css'

/** What a host may put into the chat; it may fill the field with its own words. */
type Slot = ReactNode | ((tools: { setInput: (text: string) => void }) => ReactNode)

type OwnArea = 'edits' | 'places' | 'emptySlot' | 'List'
type OwnComposer = 'edits' | 'composer' | 'draftKey'

export interface ChatViewProps
  extends Omit<ChatMessageAreaProps, OwnArea>, Omit<ConversationComposerProps, OwnComposer>, PlaceOptions {
  /** Where the draft belongs; by default to the conversation. */
  draftKey?: string
  initialDraft?: string
  /** The first messages, or the lack of any, can be seen. */
  onReady?: () => void
  showHeader?: boolean
  /** Another place to write is open beside the chat. */
  isComposerHidden?: boolean
  className?: string
  emptySlot?: Slot
  showProcessButton?: boolean
  onProcessDiary?: () => void
}

/** A whole conversation: its messages over the place where one writes. */
export const ChatView = (props: ChatViewProps) => <ConversationView key={props.conversation.key} {...props} />

function ConversationView(props: ChatViewProps) {
  const { conversation, selectionMode = false, showHeader = true, emptySlot, onReady } = props
  const [composer] = useState(() => createComposerText(props.initialDraft))
  const { setText, focus } = composer.getState()
  const draftKey = props.draftKey ?? chatScopeKey({ sessionId: conversation.key })
  const edits = useMessageEditActions({ messages: conversation.messages, setInput: setText, focus, scope: draftKey })
  const List = useMessageList()
  const isInitializing = conversation.isInitializing || !List
  const places = useConversationPlaces({ ...conversation, isInitializing }, props)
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
          places={places}
          emptySlot={typeof emptySlot === 'function' ? emptySlot({ setInput: setText }) : emptySlot}
        />
        <JumpToLastMessage places={places} />
        {/* Hidden, not removed: a selection must not cost what was being written. */}
        <div hidden={selectionMode || props.isComposerHidden}>
          <ConversationComposer {...props} draftKey={draftKey} composer={composer} edits={edits} />
        </div>
      </ComposerDockProvider>
      {props.showProcessButton && props.onProcessDiary && <OrganizeDiaryButton onClick={props.onProcessDiary} />}
      <SuccessToast {...places.notice} onClose={places.dismissNotice} />
    </div>
  )
}
