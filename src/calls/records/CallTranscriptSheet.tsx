import { MessageBubble } from '@/chat/cards/content/MessageBubble'
import type { CallRecord } from '@/services/AiApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { CallRecordingPlayer } from './CallRecordingPlayer'
import { formatCallDuration, formatCallStartTime } from './callTimes'

interface CallTranscriptSheetProps {
  call: CallRecord
  open: boolean
  onClose: () => void
}

/** The whole transcript of a call. */
export function CallTranscriptSheet({ call, open, onClose }: CallTranscriptSheetProps) {
  const { durationSec, createdAt, audioUrl } = call
  // A call in which nothing was said has no transcript.
  const transcript = call.transcript ?? []
  const start = formatCallStartTime(createdAt, durationSec)
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      title="通话内容"
      subtitle={[formatCallDuration(durationSec), `${transcript.length} 轮对话`, start && `开始于 ${start}`]
        .filter(Boolean)
        .join(' · ')}
      className="data-[sheet-presentation=bottom]:h-[78dvh]"
      contentClassName="grid content-start gap-2"
    >
      {audioUrl && <CallRecordingPlayer audioUrl={audioUrl} callSeconds={durationSec} />}
      {transcript.map(({ role, content }, at) => (
        <MessageBubble
          key={at}
          content={content}
          isUser={role === 'user'}
          collapsible={false}
          className={role === 'user' ? 'max-w-[85%] justify-self-end' : 'max-w-[85%] bg-fill'}
        />
      ))}
    </BottomSheet>
  )
}
