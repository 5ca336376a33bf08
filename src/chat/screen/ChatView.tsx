import { useState, type ReactNode } from 'react'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { cn } from '@/ui/cn'
import { GrowthInsightHeader, OrganizeDiaryButton } from './banners'
import { createComposerText } from './composer/composerText'
import { ConversationComposer, type ConversationComposerProps } from './ConversationComposer'
import { ComposerDockProvider } from './dock/ComposerDockContext'
import type { ConversationMessagesProps } from './messages/ConversationMessages'
import { LazyConversationMessages } from './messages/LazyConversationMessages'
import './chat.css'

/**
 * Content from the page around the chat. A function gets `setInput`, with which it can write text into the composer.
 */
type Slot = ReactNode | ((tools: { setInput: (text: string) => void }) => ReactNode)

type OwnMessages = 'edits' | 'emptySlot'
type OwnComposer = 'edits' | 'composer' | 'draftKey'

export interface ChatViewProps
  extends Omit<ConversationMessagesProps, OwnMessages>, Omit<ConversationComposerProps, OwnComposer> {
  /** Key under which the draft is stored. Default: the key of the conversation. */
  draftKey?: string
  initialDraft?: string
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
  const { conversation, selectionMode = false, showHeader = true, emptySlot } = props
  const [composer] = useState(() => createComposerText(props.initialDraft))
  const { setText, focus } = composer.getState()
  const draftKey = props.draftKey ?? chatScopeKey({ sessionId: conversation.key })
  const edits = useMessageEditActions({ messages: conversation.messages, setInput: setText, focus, scope: draftKey })

  return (
    <div className={cn('relative flex min-h-0 flex-1 flex-col', props.className)}>
      {showHeader && <GrowthInsightHeader />}
      <ComposerDockProvider>
        <LazyConversationMessages
          {...props}
          edits={edits}
          emptySlot={typeof emptySlot === 'function' ? emptySlot({ setInput: setText }) : emptySlot}
        />
        {/* Hidden instead of unmounted: the typed text must still be there after messages were selected. */}
        <div hidden={selectionMode || props.isComposerHidden}>
          <ConversationComposer {...props} draftKey={draftKey} composer={composer} edits={edits} />
        </div>
      </ComposerDockProvider>
      {props.showProcessButton && props.onProcessDiary && <OrganizeDiaryButton onClick={props.onProcessDiary} />}
    </div>
  )
}
