import { ArrowUp, LoaderCircle, Phone, Plus, Square } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { useReplySuggestionsSetting } from '@/chat/engine/reply/replySuggestions'
import { isDesktopWeb } from '@/core/platform/platform'
import { cn } from '@/ui/cn'
import { AssetMentionMenu } from './AssetMentionMenu'
import { ComposerDock } from './ComposerDock'
import { ComposerField } from './ComposerField'
import { QuoteBanner, type QuotedMessage } from './QuoteBanner'
import { ReplySuggestions } from './ReplySuggestions'
import { useAssetMention } from './useAssetMention'
import { useComposerDraft } from './useComposerDraft'
import { useKeyboardInset } from './useKeyboardInset'

type Setter = (text: string) => void

export interface ChatComposerProps {
  input: string
  setInput: Setter
  /** Where the draft belongs: another place, another text. */
  draftKey: string
  placeholder?: string
  /** A reply streams: the send button stops it. */
  isLoading?: boolean
  isUploading?: boolean
  isCompressing?: boolean
  sendDisabled?: boolean
  onSend: () => void
  onStop?: () => void
  /** A task of its own runs beside the chat. */
  showStopButton?: boolean
  stopBusy?: boolean
  showCall?: boolean
  onStartCall?: () => void
  onImageUpload?: () => void
  onFileUpload?: () => void
  onPickFromDrive?: () => void
  /** Something waits to be sent, so a message needs no text. */
  hasAttachments?: boolean
  quotedMessage?: QuotedMessage | null
  onCancelQuote?: () => void
  replySuggestions?: { replyId: string; items: readonly string[] } | null
  onInputEngage?: () => void
  focusSignal?: number
  /** Stands above the field. */
  inputTopSlot?: ReactNode | ((tools: { setInput: Setter }) => ReactNode)
  inputRightSlot?: ReactNode
  dockInline?: boolean
  dockMode?: 'fixed' | 'inline'
  hasSidebarOffset?: boolean
  desktopPanelWidthClass?: string
}

/** The place where messages are written. The host owns the text and does the sending. */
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
  const { input, setInput, isLoading = false, isUploading, isCompressing, hasAttachments = false } = props
  const { quotedMessage, replySuggestions, inputTopSlot, onFileUpload, onImageUpload, onPickFromDrive } = props
  const field = useRef<HTMLTextAreaElement>(null)
  const markSending = useComposerDraft({ scope: props.draftKey, text: input, setText: setInput })
  const isBusyWithFiles = Boolean(isUploading || isCompressing)

  const upload = onFileUpload ?? onImageUpload
  const mention = useAssetMention({
    items: onPickFromDrive
      ? [
          ...(upload
            ? [{ id: 'upload', label: '上传文件或图片', description: '从本地选择文件、图片或视频', run: upload }]
            : []),
          {
            id: 'drive',
            label: '选择网盘文件',
            description: '引用网盘里的图片、视频、音频、文档和网页',
            run: onPickFromDrive,
          },
        ]
      : [],
    text: input,
    setText: setInput,
    field,
  })

  const [usedReplyId, setUsedReplyId] = useState<string>()
  const areSuggestionsOn = useReplySuggestionsSetting(({ enabled }) => enabled)
  const offered = replySuggestions?.replyId !== usedReplyId ? replySuggestions : null
  const showsSuggestions = areSuggestionsOn && offered && !input && !quotedMessage && !hasAttachments && !isLoading
  const write = (text: string) => {
    // What was passed over by writing does not come back.
    if (text && replySuggestions) setUsedReplyId(replySuggestions.replyId)
    setInput(text)
  }

  const hasContent = Boolean(input.trim()) || hasAttachments
  const send = () => {
    if (!hasContent || isLoading || props.sendDisabled || isBusyWithFiles) return
    mention.close()
    markSending()
    props.onSend()
  }

  return (
    <>
      {typeof inputTopSlot === 'function' ? inputTopSlot({ setInput }) : inputTopSlot}
      {quotedMessage && <QuoteBanner message={quotedMessage} onCancel={props.onCancelQuote} />}
      {showsSuggestions && (
        <ReplySuggestions
          items={offered.items}
          onChoose={(text) => {
            write(text)
            field.current?.focus()
          }}
        />
      )}
      <div data-chat-dock-input className="flex items-end gap-2">
        <div data-surface="raised" className="relative flex min-h-12 min-w-0 flex-1 items-end gap-2 rounded-3xl px-1.5">
          {mention.isOpen && <AssetMentionMenu {...mention} />}
          {upload && (
            <CapsuleButton
              testId="chat-attach-button"
              label="上传文件或图片"
              disabled={isBusyWithFiles}
              onClick={upload}
            >
              <Plus size={20} />
            </CapsuleButton>
          )}
          <span className={cn('flex min-w-0 flex-1', !upload && 'pl-2.5')}>
            <ComposerField
              ref={field}
              text={input}
              placeholder={props.placeholder ?? '和小汐聊聊你的想法...'}
              onChange={(text, caret) => {
                mention.follow(text, caret)
                write(text)
              }}
              onKey={mention.handleKey}
              onSend={send}
              onEngage={props.onInputEngage}
              focusSignal={props.focusSignal}
            />
          </span>
          {props.showStopButton && props.onStop && (
            <CapsuleButton
              testId="chat-task-stop"
              label={props.stopBusy ? '正在停止任务' : '停止任务'}
              disabled={props.stopBusy}
              onClick={props.onStop}
            >
              {props.stopBusy ? <LoaderCircle size={20} className="animate-spin" /> : <Square size={18} />}
            </CapsuleButton>
          )}
          {(isLoading || hasContent) && (
            <SendButton
              isLoading={isLoading}
              isBlocked={isBusyWithFiles && !isLoading}
              disabled={!isLoading && props.sendDisabled}
              onClick={isLoading ? props.onStop : send}
            />
          )}
        </div>
        {props.showCall && isDesktopWeb() && (
          <CapsuleButton label="打电话" onClick={props.onStartCall}>
            <Phone size={20} />
          </CapsuleButton>
        )}
        {props.inputRightSlot}
      </div>
    </>
  )
}

interface SendButtonProps {
  isLoading: boolean
  /** Attachments are still on their way. */
  isBlocked: boolean
  disabled?: boolean
  onClick?: () => void
}

function SendButton({ isLoading, isBlocked, disabled, onClick }: SendButtonProps) {
  const label = isBlocked ? '正在上传附件，请稍候' : isLoading ? '停止回复' : '发送消息'
  return (
    <CapsuleButton
      testId="chat-send-button"
      label={label}
      disabled={isBlocked || disabled}
      onClick={onClick}
      className="bg-action text-action-foreground hover:bg-action-hover"
    >
      {isLoading ? <Square size={14} fill="currentColor" /> : <ArrowUp size={20} strokeWidth={2.25} />}
    </CapsuleButton>
  )
}

interface CapsuleButtonProps {
  label: string
  testId?: string
  disabled?: boolean
  onClick?: () => void
  className?: string
  children: ReactNode
}

const CapsuleButton = ({ label, testId, disabled, onClick, className, children }: CapsuleButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-label={label}
    title={label}
    disabled={disabled}
    onClick={onClick}
    className={cn(
      'ui-control relative mb-1.5 grid size-9 shrink-0 place-items-center rounded-full hover:bg-fill disabled:opacity-50',
      "after:absolute after:-inset-1 after:content-['']",
      className,
    )}
  >
    {children}
  </button>
)
