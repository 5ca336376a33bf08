import { Mic, Square } from 'lucide-react'
import { useSpokenText } from '@/chat/engine/voiceMessages/useSpokenText'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Spinner } from '@/ui/page/Spinner'

/** Records speech and hands its transcription to `onText`. */
export function DiaryVoiceButton({ onText }: { onText: (text: string) => void }) {
  const recording = useSpokenText({ onText, keepsLast: true })
  const { isRecording, isTranscribing, recordingTime } = recording
  const label = isTranscribing ? '正在识别语音…' : isRecording ? '结束录音并插入文字' : '语音输入'
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      disabled={isTranscribing}
      onClick={() => void (isRecording ? recording.stopRecording(false) : recording.startRecording())}
      className={cn(
        'ui-control inline-flex h-9 min-w-9 shrink-0 items-center justify-center gap-2 rounded-full hover:bg-fill',
        TOUCH_AREA,
        isRecording && 'bg-primary-soft px-3 text-sm tabular-nums',
      )}
    >
      {isTranscribing ? (
        <Spinner />
      ) : isRecording ? (
        <>
          <Square size={14} fill="currentColor" aria-hidden className="text-primary" />
          {Math.floor(recordingTime)}s
        </>
      ) : (
        <Mic size={20} aria-hidden />
      )}
    </button>
  )
}
