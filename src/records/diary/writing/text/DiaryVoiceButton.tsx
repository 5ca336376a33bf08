import { Mic, Square } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { classifySttResult, STT_NO_SPEECH_TEXT } from '@/chat/engine/messages/speechResults'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Spinner } from '@/ui/page/Spinner'

const FAILED = '语音识别失败，请重试'

/** Speaking instead of typing: the words that were heard go to the caret. */
export function DiaryVoiceButton({ onText }: { onText: (text: string) => void }) {
  const { uploadVoiceRecording } = useMediaUpload()
  const [isTranscribing, setIsTranscribing] = useState(false)

  const transcribe = async ({ blob, url, duration }: VoiceRecordingResult) => {
    URL.revokeObjectURL(url)
    setIsTranscribing(true)
    try {
      const { id } = await uploadVoiceRecording(blob, duration)
      const heard = await AiApi.speechToText({ audioFileId: id, language: 'zh' })
      const result = classifySttResult(heard)
      if (result === 'ok') onText(heard.text!.trim())
      else if (result === 'no_content') toast.info(STT_NO_SPEECH_TEXT)
      else toast.error(FAILED)
    } catch (failure) {
      appLogger.error('[Diary] 语音输入失败', { error: failureText(failure) })
      toast.error(FAILED)
    } finally {
      setIsTranscribing(false)
    }
  }
  const recording = useVoiceRecording({ onAudioReady: (result) => void transcribe(result) })
  const { isRecording, recordingTime } = recording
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
