import { CircleAlert, Clock, CloudOff, LoaderCircle, MicOff } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { isUnsentVoice } from '@/chat/engine/convertVoiceToText'
import {
  isSttFailureText,
  isSttNoContentText,
  isSttPendingText,
  isSttPlaceholderText,
  STT_NO_SPEECH_TEXT,
  VOICE_OFFLINE_QUEUED_TEXT,
} from '@/chat/engine/messages/speechResults'
import type { ChatMessage } from '@/chat/engine/types'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { formatDurationClock, formatSecondsCompact } from '@/core/text/dateTexts'
import { AudioPlaybackRow } from '@/media/audio/AudioPlaybackRow'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useBusy } from '@/ui/form/useBusy'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { ChatMarkdown } from '../ChatMarkdown'
import { ASSISTANT_BUBBLE_CLASS, BUBBLE_CLASS, USER_BUBBLE_CLASS } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'
import { useMessagePlayback } from './useMessagePlayback'

/** A voice message: the recording, and below it the recognised text. */
export function VoiceMessageContent(props: MessageContentProps) {
  const { message, isUser = true, groupChat } = props
  const person = isUser ? 'user' : 'assistant'
  const member = isUser ? 'group-self' : 'group-other'
  // The recognised text is hidden too, because it is as private as the recording.
  if (message.privacyLocked) return <PrivateContentPlaceholder filename={message.audioFile?.filename} height={76} />
  if (!message.audioUrl)
    return <p className="rounded-bubble bg-fill px-3.5 py-2.25 text-sm text-muted-foreground">语音加载失败</p>
  return (
    <div
      data-message-tail={isUser ? 'right' : 'left'}
      data-bubble-tone={message.error ? 'error' : groupChat ? member : person}
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      className={cn(
        BUBBLE_CLASS,
        isUser ? USER_BUBBLE_CLASS : ASSISTANT_BUBBLE_CLASS,
        'min-w-48 overflow-hidden p-0',
        message.error && 'border border-destructive',
      )}
    >
      <PlaybackBar {...props} isUser={isUser} />
      <Transcript message={message} onConvert={props.onConvertToText} />
    </div>
  )
}

function PlaybackBar(props: MessageContentProps) {
  const { message, isUser, onToggleVoicePlayback } = props
  const { id, audioUrl, duration = 0 } = message
  const { isPlaying, pausedTime, seekBar } = useMessagePlayback(props, duration)
  return (
    <AudioPlaybackRow
      shape="top"
      isPlaying={isPlaying}
      progress={seekBar.shownFraction}
      timeText={formatSecondsCompact(duration)}
      srText={`${formatDurationClock(seekBar.shownFraction * duration)} / ${formatDurationClock(duration)}`}
      playLabel="播放语音"
      pauseLabel="暂停语音"
      seekBar={seekBar}
      onToggle={() => onToggleVoicePlayback?.(id, audioUrl, { pausedTime, isAudio: false, shouldFade: !isUser })}
    />
  )
}

interface TranscriptProps {
  message: ChatMessage
  onConvert?: (id: string) => Promise<void>
}

/** The recognised text, or the status of the speech recognition. */
function Transcript({ message, onConvert }: TranscriptProps) {
  const { content, voiceText, error, offlineQueued } = message
  const text = content || voiceText
  const convert = onConvert && !isUnsentVoice(message) ? () => onConvert(message.id) : undefined
  if (!text)
    return convert && <Note action={<ConvertButton label="转文字" busyLabel="转换中..." onConvert={convert} />} />
  if (offlineQueued) return <WaitingNote />
  if (isSttFailureText(text) || error)
    return (
      <Note
        icon={<CircleAlert size={14} />}
        className="text-destructive"
        action={convert && <ConvertButton label="重新识别" busyLabel="识别中..." onConvert={convert} />}
      >
        {isSttFailureText(text) ? '语音识别失败' : '语音发送失败'}
      </Note>
    )
  if (isSttNoContentText(text)) return <Note icon={<MicOff size={14} />}>{STT_NO_SPEECH_TEXT}</Note>
  if (isSttPendingText(text))
    return <Note icon={<LoaderCircle size={14} className="animate-spin" />}>语音识别中...</Note>
  const isStatus = isSttPendingText(voiceText) || isSttPlaceholderText(voiceText)
  const raw = voiceText && !isStatus && content?.trim() !== voiceText.trim() ? voiceText : undefined
  return (
    <div className="border-t border-current/10 px-3.5 py-2">
      <ChatMarkdown content={text} />
      {content && raw && <RawWords text={raw} />}
    </div>
  )
}

/** Shown while the recording waits for the connection, or for the end of the assistant's current reply. */
const WaitingNote = () =>
  useOnlineStatus() ? (
    <Note icon={<Clock size={14} />}>待发送</Note>
  ) : (
    <Note icon={<CloudOff size={14} />}>{VOICE_OFFLINE_QUEUED_TEXT}</Note>
  )

interface ConvertButtonProps {
  label: string
  busyLabel: string
  onConvert: () => Promise<void>
}

function ConvertButton({ label, busyLabel, onConvert }: ConvertButtonProps) {
  const { isBusy, run } = useBusy()
  return (
    <button
      type="button"
      disabled={isBusy}
      onClick={() => void run(onConvert)}
      className={cn(TOUCH_AREA, 'flex shrink-0 items-center gap-1.5')}
    >
      {isBusy && <LoaderCircle size={14} aria-hidden className="animate-spin" />}
      {isBusy ? busyLabel : label}
    </button>
  )
}

interface NoteProps {
  icon?: ReactNode
  className?: string
  children?: ReactNode
  action?: ReactNode
}

const Note = ({ icon, className, children, action }: NoteProps) => (
  <div className="flex items-center justify-between gap-4 border-t border-current/10 px-3.5 py-2 text-sm">
    {children && (
      <p className={cn('flex items-center gap-1.5 opacity-80', className)}>
        {icon}
        {children}
      </p>
    )}
    {action}
  </div>
)

/** The recognised text as it was before filler words such as 嗯 were removed. */
function RawWords({ text }: { text: string }) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className={cn(TOUCH_AREA, 'mt-1 text-xs opacity-70')}
      >
        {isOpen ? '收起原文' : '查看原文'}
      </button>
      {isOpen && (
        <div className="mt-1.5 rounded-inner bg-current/8 px-2.5 py-1.5 text-sm opacity-80">
          <ChatMarkdown content={text} />
        </div>
      )}
    </>
  )
}
