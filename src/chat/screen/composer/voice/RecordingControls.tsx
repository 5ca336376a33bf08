import { Square, X } from 'lucide-react'
import { formatDurationClock } from '@/core/text/dateTexts'
import type { VoiceRecording } from '@/media/voice/useVoiceRecording'
import { cn } from '@/ui/cn'
import { CapsuleButton } from '../CapsuleButton'

interface RecordingControlsProps {
  recording: VoiceRecording
  isHolding: boolean
  slideToCancel: boolean
  isBusy: boolean
  onCancel: () => void
  onSend: () => void
  onTranscribe: () => void
}

/** Replaces the text field during a recording. */
export function RecordingControls(props: RecordingControlsProps) {
  const { recording, isHolding, slideToCancel, isBusy } = props
  const { isRecording, recordingTime, audioLevels } = recording
  const hint = !isHolding ? '点击发送' : slideToCancel ? '松手取消' : '松手发送'
  return (
    <>
      <CapsuleButton label="取消录音" onClick={props.onCancel}>
        <X size={20} />
      </CapsuleButton>
      <button
        type="button"
        data-testid="chat-recording-waveform"
        aria-label="点击发送"
        title="点击发送"
        disabled={!isRecording || isHolding || isBusy}
        onClick={props.onSend}
        className={cn(
          'my-1.5 flex h-9 min-w-0 flex-1 items-center justify-center gap-3 rounded-full px-3 text-sm transition-colors',
          slideToCancel ? 'bg-destructive-soft text-destructive' : 'bg-primary-soft text-primary',
        )}
      >
        <span role="status" className="sr-only">
          {isRecording ? '正在录音' : '正在打开麦克风'}
        </span>
        <span aria-hidden className="flex h-7 items-center gap-0.75">
          {audioLevels.map((level, bar) => (
            <span
              // eslint-disable-next-line react/no-array-index-key -- the bars never change their order
              key={bar}
              className="h-full w-0.75 rounded-full bg-current"
              style={{ transform: `scaleY(${Math.max(3 / 28, level)})` }}
            />
          ))}
        </span>
        <span className="truncate">{hint}</span>
        <span className="tabular-nums">{formatDurationClock(recordingTime)}</span>
      </button>
      <CapsuleButton
        label="停止录音并转文字"
        disabled={!isRecording || isHolding}
        onClick={props.onTranscribe}
        className="bg-action text-action-foreground hover:bg-action-hover"
      >
        <Square size={16} fill="currentColor" />
      </CapsuleButton>
    </>
  )
}
