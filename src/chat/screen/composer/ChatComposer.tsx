import { HardDrive, LoaderCircle, Mic, Phone, Square, Upload } from 'lucide-react'
import { Suspense, useRef, useState, type ReactNode } from 'react'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import type { Conversation } from '@/chat/engine/Conversation'
import { useReplySuggestionsSetting } from '@/chat/engine/reply/replySuggestions'
import { useReadAloudStore } from '@/chat/readAloud/useReadAloudStore'
import { appRouter } from '@/core/navigation/appRouter'
import { isDesktopWeb } from '@/core/platform/platform'
import { cn } from '@/ui/cn'
import { useKeptFocus } from '@/ui/form/useKeptFocus'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { LazyConversationCompanion } from '../companion/lazyCompanions'
import { AssetMentionMenu } from './attach/AssetMentionMenu'
import { AttachButton } from './attach/AttachButton'
import { AttachMenuGrid } from './attach/AttachMenuGrid'
import { attachMenuItems, type AttachEntry } from './attach/attachMenuItems'
import { useAssetMention } from './attach/useAssetMention'
import { useAttachmentMenu } from './attach/useAttachmentMenu'
import { useFileDrop, useFilePaste } from './attach/useComposerFiles'
import { CapsuleButton, onFirstTap, SendButton } from './CapsuleButton'
import { ComposerContext } from './ComposerContext'
import { ComposerDock } from './ComposerDock'
import { ComposerField } from './ComposerField'
import type { QuotedMessage } from './QuoteBanner'
import { useComposerDraft } from './useComposerDraft'
import type { FileProgress } from './useDelivery'
import { useKeyboardInset } from './useKeyboardInset'
import { RecordingControls } from './voice/RecordingControls'
import { useComposerRecording, type ComposerVoice } from './voice/useComposerRecording'
import { useHoldToTalk } from './voice/useHoldToTalk'
import { useMicrophonePress } from './voice/useMicrophonePress'

const PendingAttachmentStrip = lazyWithFallback(
  async () => (await import('./attach/PendingAttachmentStrip')).PendingAttachmentStrip,
)

const QuoteAndSuggestions = lazyWithFallback(async () => (await import('./QuoteAndSuggestions')).QuoteAndSuggestions)
const ScreenshotHint = lazyWithFallback(async () => (await import('./offers/ScreenshotHint')).ScreenshotHint)
const ClipboardOffer = lazyWithFallback(async () => (await import('./offers/ClipboardOffer')).ClipboardOffer)

type Setter = (text: string) => void

export interface ChatComposerProps {
  input: string
  setInput: Setter
  /** The text that was in the field before the user began to edit an older message. It is kept as the draft. */
  interruptedText?: string
  /** Key under which the draft is stored. */
  draftKey: string
  placeholder?: string
  /** A reply is streaming; the send button stops it. */
  isLoading?: boolean
  isUploading?: boolean
  isCompressing?: boolean
  sendDisabled?: boolean
  /**
   * May return a promise that resolves when the message has arrived or failed. Until then the draft is kept, in case
   * the browser is closed.
   */
  onSend: () => unknown
  onStop?: () => void
  /** Stops the background task; undefined while none is running. */
  onStopWork?: () => void
  isStoppingWork?: boolean
  /** False hides the call button, because a call couldn't continue this conversation. */
  showCall?: boolean
  onStartCall?: () => void
  /** The attachments of the next message. Without this prop only text can be sent. */
  attachments?: ChatAttachments
  /** More entries of the "+" menu. They follow those that attach something. */
  attachEntries?: readonly AttachEntry[]
  fileProgress?: FileProgress | null
  /** Voice recording. Without this prop there is no microphone button. */
  voice?: ComposerVoice
  quotedMessage?: QuotedMessage | null
  onCancelQuote?: () => void
  replySuggestions?: { replyId: string; items: readonly string[] } | null
  onInputEngage?: () => void
  focusSignal?: number
  /** Shown above the text field and above the attachments. */
  inputTopSlot?: ReactNode | ((tools: { setInput: Setter }) => ReactNode)
  /** The skills that are sent with the message. */
  skillChips?: ReactNode
  /** The controls of the message that is being read aloud. */
  readAloudBar?: ReactNode
  /** Opens the page's own picker for files of the drive, instead of the usual one. */
  onPickFromDrive?: () => void
  inputRightSlot?: ReactNode
  /** Shown inside the capsule, right of the text. */
  fieldRightSlot?: ReactNode
  /** The companion on the composer's edge reacts to this conversation. Without this prop there is no companion. */
  conversation?: Conversation
  /** Hides the companion: in group chats, and where something above the field needs its space. */
  isCompanionAway?: boolean
  dockInline?: boolean
  dockMode?: 'fixed' | 'inline'
  hasSidebarOffset?: boolean
  desktopPanelWidthClass?: string
  /** Offers a large editor for long texts. */
  hasBigEditor?: boolean
}

/** The box in which messages are written. Its host, the component around it, owns the text and sends the messages. */
export function ChatComposer(props: ChatComposerProps) {
  const { dockMode, dockInline, hasSidebarOffset, desktopPanelWidthClass } = props
  return (
    <ComposerDock
      keyboardInset={useKeyboardInset()}
      dockMode={dockMode}
      dockInline={dockInline}
      hasSidebarOffset={hasSidebarOffset}
      contentClassName={desktopPanelWidthClass}
    >
      <ComposerStage key={props.draftKey} {...props} />
    </ComposerDock>
  )
}

function ComposerStage(props: ChatComposerProps) {
  const { input, setInput, isLoading = false, isUploading, isCompressing, attachments } = props
  const { quotedMessage, replySuggestions, inputTopSlot, attachEntries: entries } = props
  const row = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLTextAreaElement>(null)
  const [focusRequests, setFocusRequests] = useState(0)
  // The send and stop buttons disappear after a press: the focus then moves to the text field.
  useKeptFocus(row, 'textarea')
  const deliver = useComposerDraft({
    scope: props.draftKey,
    text: input,
    setText: setInput,
    interruptedText: props.interruptedText,
    files: attachments?.unkept,
    field,
  })
  const isBusyWithFiles = Boolean(isUploading || isCompressing)

  const hasAttachments = attachments?.hasAny ?? false
  const { showCall = true, onStartCall = () => appRouter.push('/call') } = props
  const startCall = showCall ? onStartCall : undefined
  const hasMenu = attachments !== undefined && !isDesktopWeb()
  const menu = useAttachmentMenu({
    row,
    enabled: hasMenu,
    slides: !props.dockInline && props.dockMode !== 'inline',
  })
  useFilePaste(attachments, row)
  const { isDragOver, dropHandlers } = useFileDrop(attachments)
  const mention = useAssetMention({ attachments, text: input, setText: setInput, field })

  const capsule = useRef<HTMLDivElement>(null)
  const talk = useComposerRecording({
    voice: props.voice,
    isBusy: isLoading || isBusyWithFiles,
    appendText: (text) => {
      const written = field.current?.value ?? ''
      mention.close()
      setInput(written && !/\s$/.test(written) ? `${written} ${text}` : written + text)
    },
    onStart: () => {
      field.current?.blur()
      menu.close()
      props.onInputEngage?.()
    },
  })
  const hold = useHoldToTalk({
    enabled: talk.canStart && !input.trim(),
    capsule,
    onHold: () => void talk.start('hold'),
    onRelease: talk.send,
    onCancel: talk.cancel,
  })
  const microphone = useMicrophonePress(() => void talk.start('tap'))
  const isTranscribing = talk.session?.isTranscribing ?? false
  const isTalking = talk.session !== null && !isTranscribing

  const [usedReplyId, setUsedReplyId] = useState<string>()
  const areSuggestionsOn = useReplySuggestionsSetting(({ enabled }) => enabled)
  const offered = replySuggestions?.replyId !== usedReplyId ? replySuggestions : null
  const isReading = useReadAloudStore(({ status }) => status !== 'idle')
  const isFree = !input && !quotedMessage && !hasAttachments && !isLoading && !isReading
  const showsSuggestions = areSuggestionsOn && offered && isFree
  const write = (text: string) => {
    // After the field has had a text, the suggestions for this reply aren't shown again.
    if (text && replySuggestions) setUsedReplyId(replySuggestions.replyId)
    setInput(text)
  }

  const hasContent = Boolean(input.trim()) || hasAttachments
  const send = () => {
    if (!hasContent || isLoading || props.sendDisabled || isBusyWithFiles || talk.session) return
    mention.close()
    void deliver(props.onSend)
  }

  return (
    <ComposerContext
      value={{
        text: input,
        setText: write,
        attachments,
        isBusy: isLoading || isBusyWithFiles,
        isTranscribing,
        // `ComposerField` focuses the field a moment later. If it did so at once, a sheet that is closing would move
        // the focus back to the button that opened it.
        focus: () => setFocusRequests((count) => count + 1),
        send: props.sendDisabled ? undefined : send,
      }}
    >
      {typeof inputTopSlot === 'function' ? inputTopSlot({ setInput }) : inputTopSlot}
      <Suspense>
        {attachments && hasAttachments && (
          <PendingAttachmentStrip pending={attachments} isSending={isBusyWithFiles} progress={props.fileProgress} />
        )}
      </Suspense>
      {props.skillChips}
      <Suspense>
        <ScreenshotHint />
        <ClipboardOffer />
      </Suspense>
      {props.readAloudBar}
      <Suspense>
        {/* Rendered even if it is empty, so that its code is already loaded when the user quotes a message. */}
        <QuoteAndSuggestions
          quotedMessage={quotedMessage}
          onCancelQuote={props.onCancelQuote}
          suggestions={showsSuggestions ? offered.items : undefined}
          onChooseSuggestion={(text) => {
            write(text)
            field.current?.focus()
          }}
        />
      </Suspense>
      <div
        ref={row}
        data-chat-dock-input
        // While recording, the buttons beside the capsule are hidden. On phones the capsule also takes their space. In
        // a wide window it keeps its width, because the companion sits on its edge and would move.
        className={cn(
          'flex items-end justify-end gap-2 max-md:flex-wrap',
          isTalking && '*:[button]:invisible max-md:*:[button]:hidden',
        )}
        {...microphone.rowHandlers}
      >
        <div
          ref={capsule}
          data-surface="raised"
          className={cn(
            'relative flex min-h-12 min-w-0 flex-1 items-end justify-end gap-x-2 rounded-3xl px-1.5 max-md:flex-wrap',
            // Without a minimum width, a large font on a small phone would leave room for only one or two letters. With
            // it, the buttons beside the capsule move to the next line.
            input && 'max-md:min-w-[min(13rem,100%)]',
          )}
          {...(!hasMenu && dropHandlers)}
          {...hold.capsuleHandlers}
        >
          {props.conversation && !props.isCompanionAway && (
            <LazyConversationCompanion
              conversation={props.conversation}
              isRecording={isTalking}
              quotedId={quotedMessage?.id}
            />
          )}
          {mention.isOpen && <AssetMentionMenu {...mention} />}
          {isDragOver && (
            <p className="pointer-events-none absolute inset-0 z-1 flex items-center justify-center gap-2 rounded-3xl border border-primary-line bg-overlay text-sm">
              <Upload size={16} aria-hidden />
              松开添加文件
            </p>
          )}
          {isTalking && props.voice && (
            <RecordingControls
              recording={props.voice.recording}
              isHolding={talk.session?.mode === 'hold'}
              slideToCancel={hold.slideToCancel}
              isBusy={isLoading || isBusyWithFiles}
              onCancel={talk.cancel}
              onSend={talk.send}
              onTranscribe={talk.transcribe}
            />
          )}
          {!isTalking && attachments && (
            <AttachButton
              items={attachMenuItems(attachments, { entries, onStartCall: isDesktopWeb() ? undefined : startCall })}
              disabled={isBusyWithFiles}
              menu={hasMenu ? menu : undefined}
            />
          )}
          {/* During a recording, the field is hidden but stays mounted. Otherwise, if the user records by holding a
              finger on the field, the app would get no more touch events from this finger. */}
          <span
            className={cn(
              'flex min-w-0 flex-1',
              input && 'max-md:min-w-15',
              !attachments && 'pl-2.5',
              isTalking && 'hidden',
            )}
          >
            <ComposerField
              ref={field}
              text={input}
              placeholder={props.placeholder ?? '和岚汐聊聊你的想法...'}
              onChange={(text, caret, isInWord) => {
                mention.follow(text, caret, isInWord)
                write(text)
              }}
              onKey={mention.handleKey}
              onSend={send}
              onEngage={props.onInputEngage}
              onPointerDown={hold.onFieldPointerDown}
              focusSignal={(props.focusSignal ?? 0) + focusRequests}
              hasBigEditor={props.hasBigEditor}
            />
          </span>
          {!isTalking && props.fieldRightSlot}
          <span role="status" className="sr-only">
            {isTranscribing && '正在转文字'}
          </span>
          {!isTalking && props.voice && (
            <CapsuleButton
              testId="chat-voice-button"
              label={talk.session ? '正在转文字' : '录音'}
              title={talk.session ? '正在转文字' : '点击录音'}
              disabled={!talk.canStart}
              {...microphone.buttonHandlers}
            >
              {talk.session ? <LoaderCircle size={20} className="animate-spin" /> : <Mic size={20} />}
            </CapsuleButton>
          )}
          {!isTalking && props.onStopWork && (
            <CapsuleButton
              testId="chat-task-stop"
              label={props.isStoppingWork ? '正在停止任务' : '停止任务'}
              disabled={props.isStoppingWork}
              onClick={onFirstTap(props.onStopWork)}
              className={cn(!hasContent && 'bg-action text-action-foreground hover:bg-action-hover')}
            >
              {props.isStoppingWork ? (
                <LoaderCircle size={20} className="animate-spin" />
              ) : (
                <Square size={14} fill="currentColor" />
              )}
            </CapsuleButton>
          )}
          {!isTalking && (isLoading || hasContent) && (
            <SendButton
              isLoading={isLoading}
              isBlocked={isBusyWithFiles && !isLoading}
              disabled={!isLoading && (props.sendDisabled || talk.session !== null)}
              onClick={isLoading ? props.onStop : send}
            />
          )}
        </div>
        {props.onPickFromDrive && isDesktopWeb() && (
          <CapsuleButton label="从网盘选择" onClick={props.onPickFromDrive}>
            <HardDrive size={20} />
          </CapsuleButton>
        )}
        {startCall && isDesktopWeb() && (
          <CapsuleButton label="打电话" onClick={startCall}>
            <Phone size={20} />
          </CapsuleButton>
        )}
        {props.inputRightSlot}
      </div>
      {attachments && menu.isOpen && (
        <AttachMenuGrid
          items={attachMenuItems(attachments, { entries, onStartCall: startCall })}
          onClose={menu.close}
        />
      )}
    </ComposerContext>
  )
}
