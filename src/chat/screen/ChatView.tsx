import { useEffect, useRef, useState, type ReactNode } from 'react'
import { ChatHiddenFileInputs } from '@/chat/engine/attachments/ChatHiddenFileInputs'
import { useChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { useChatShareImport } from '@/chat/engine/attachments/useChatShareImport'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { sendComposedTurn } from '@/chat/engine/send/sendComposedTurn'
import { useComposerSend } from '@/chat/engine/send/useComposerSend'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { useReplyTurns } from '@/chat/engine/send/useReplyTurns'
import { useChatController, type ChatControllerOptions } from '@/chat/engine/useChatController'
import { useDelayedFlag } from '@/chat/engine/useDelayedFlag'
import { useMessageNavigation } from '@/chat/engine/useMessageNavigation'
import { useVoiceMessages } from '@/chat/engine/voiceMessages/useVoiceMessages'
import { InlineReadAloudBar } from '@/chat/readAloud/ReadAloudBar'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import { cn } from '@/ui/cn'
import { SuccessToast } from '@/ui/overlays/SuccessToast'
import { ScrollJumpButtons } from '@/ui/page/ScrollJumpButtons'
import { EditingBanner, GrowthInsightHeader, OrganizeDiaryButton } from './banners'
import { ChatComposer, type ChatComposerProps } from './composer/ChatComposer'
import { ComposerDockProvider } from './dock/ComposerDockContext'
import { ChatMessageArea, type ChatMessageAreaProps } from './messages/ChatMessageArea'
import { useChatRequests } from './promptSheet/useChatRequests'
import './chat.css'

/** What a host may put into the chat; it may fill the field with its own words. */
type Slot = ReactNode | ((tools: { setInput: (text: string) => void }) => ReactNode)

type FromComposer =
  | 'placeholder'
  | 'inputTopSlot'
  | 'inputRightSlot'
  | 'dockInline'
  | 'dockMode'
  | 'hasSidebarOffset'
  | 'desktopPanelWidthClass'

type FromArea =
  | 'emptyMessage'
  | 'renderBeforeMessage'
  | 'renderAfterMessage'
  | 'renderTail'
  | 'prependedBotMessage'
  | 'messageAreaClassName'
  | 'taskMode'
  | 'taskMessages'
  | 'taskLoading'
  | 'enableMessageQuote'
  | 'selectionMode'
  | 'selectedMessageIds'
  | 'onToggleSelect'
  | 'onEnterSelection'
  | 'onShareToGroup'

export interface ChatViewProps
  extends
    Omit<ChatControllerOptions, 'scrollContainerRef'>,
    Pick<ChatComposerProps, FromComposer>,
    Pick<ChatMessageAreaProps, FromArea> {
  /** Where the draft belongs; by default to the conversation. */
  draftKey?: string
  initialDraft?: string
  /** The first messages, or the lack of any, can be seen. */
  onReady?: () => void
  /** Other pages may put words into this chat, or have it send them. */
  takesRequests?: boolean
  showHeader?: boolean
  className?: string
  emptySlot?: Slot
  showProcessButton?: boolean
  onProcessDiary?: () => void
  /** A cloud task runs, and may be stopped beside the conversation. */
  taskRunning?: boolean
  taskStopping?: boolean
  onTaskSend?: (text: string) => Promise<void>
  onTaskStop?: () => void
}

/** A whole conversation: its messages over the place where one writes. */
export function ChatView(props: ChatViewProps) {
  const { sessionId, scene, taskMode = false, selectionMode = false, showHeader = true, emptySlot } = props
  const [input, setInput] = useState(props.initialDraft ?? '')
  const container = useRef<HTMLElement>(null)
  const chat = useReplyTurns(useChatController({ ...props, scrollContainerRef: container }))
  const edits = useMessageEditActions({ chat, setInput })
  const navigation = useMessageNavigation(chat, container)

  const hasMessages = (taskMode ? props.taskMessages : chat.messages)?.length
  const isInitializing = !hasMessages && Boolean(taskMode ? props.taskLoading : chat.isInitializing)
  const showLoadingMore = useDelayedFlag(chat.isLoadingMore)
  const showInitializing = useDelayedFlag(isInitializing, 1_000)

  const draftKey = props.draftKey ?? chatScopeKey({ sessionId, scene })
  const { isInitializing: isFirstLoad } = chat
  const { onReady } = props
  useEffect(() => {
    if (!isFirstLoad) onReady?.()
  }, [isFirstLoad, onReady])

  const { editingMessageId, quotedMessage } = edits
  const pending = useChatAttachments()
  const hasPending = pending.pendingImages.length + pending.pendingFiles.length > 0
  const composed = useComposerSend({ chat, edits, pending, input, setInput, draftScope: draftKey, sessionId })
  const { sendAttachments } = composed
  const voices = useVoiceMessages({ chat, edits, sendAttachments, sessionId, enabled: !taskMode })
  const recording = useVoiceRecording({ onAudioReady: (made) => void voices.sendAudio(made) })
  useChatShareImport({ ...pending, enabled: (props.takesRequests ?? false) && !chat.isInitializing, setInput })
  const send = async () => {
    if (!taskMode) return composed.send()
    setInput('')
    edits.handleCancelQuote()
    await props.onTaskSend?.(input.trim())
  }

  const requestSignal = useChatRequests({
    enabled: props.takesRequests ?? false,
    sessionId,
    isReady: !chat.isInitializing && !chat.isLoading,
    setInput,
    // What the user is writing meanwhile stays as it is.
    send: ({ prompt, scene: sceneOverride }) =>
      void sendComposedTurn(chat, {
        text: prompt,
        draftScope: draftKey,
        sessionId,
        options: { sceneOverride },
        onShown: () => undefined,
      }),
  })

  return (
    <div className={cn('relative flex min-h-0 flex-1 flex-col', props.className)}>
      {showHeader && <GrowthInsightHeader />}
      <ComposerDockProvider>
        <ChatMessageArea
          {...props}
          chat={chat}
          showLoadingMore={showLoadingMore}
          showInitializing={showInitializing}
          emptySlot={typeof emptySlot === 'function' ? emptySlot({ setInput }) : emptySlot}
          editingMessageId={editingMessageId}
          onStartEdit={edits.handleStartEdit}
          onRegenerate={edits.handleRegenerate}
          onQuote={edits.handleQuote}
          onRetryVoice={voices.retryVoice}
          onOpenQuotedMessage={navigation.handleOpenQuotedMessage}
        >
          <ChatHiddenFileInputs pending={pending} />
        </ChatMessageArea>
        <ScrollJumpButtons containerRef={container} mode="bottom" />
        {/* Hidden, not removed: a selection must not cost what was being written. */}
        <div hidden={selectionMode}>
          <ChatComposer
            {...props}
            input={input}
            setInput={setInput}
            draftKey={draftKey}
            voice={taskMode ? undefined : { recording, upload: chat.uploadVoiceRecording }}
            attachments={taskMode ? undefined : pending}
            isLoading={!taskMode && chat.isLoading}
            isUploading={composed.isPreparing || (hasPending && chat.isUploading)}
            isCompressing={hasPending && chat.isCompressing}
            onSend={() => void send()}
            onStop={taskMode ? props.onTaskStop : chat.stopReply}
            showStopButton={taskMode && props.taskRunning && props.onTaskStop !== undefined}
            stopBusy={props.taskStopping}
            quotedMessage={quotedMessage}
            onCancelQuote={edits.handleCancelQuote}
            replySuggestions={taskMode || editingMessageId ? null : chat.replySuggestions}
            focusSignal={edits.editFocusSignal + requestSignal}
            inputTopSlot={
              <>
                <InlineReadAloudBar className="mb-2" />
                {editingMessageId && <EditingBanner onCancel={() => edits.setEditingMessageId(null)} />}
                {typeof props.inputTopSlot === 'function' ? props.inputTopSlot({ setInput }) : props.inputTopSlot}
              </>
            }
          />
        </div>
      </ComposerDockProvider>
      {props.showProcessButton && props.onProcessDiary && <OrganizeDiaryButton onClick={props.onProcessDiary} />}
      <SuccessToast {...navigation.toast} onClose={navigation.dismissToast} />
    </div>
  )
}
