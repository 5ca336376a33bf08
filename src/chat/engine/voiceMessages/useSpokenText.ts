import { useState } from 'react'
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { classifySttResult, STT_NO_SPEECH_TEXT } from '../messages/speechResults'

const FAILED = '语音识别失败，请重试'
/** So long a recording that was not heard can be sent again. */
export const KEPT_MS = 60_000

interface SpokenTextOptions {
  onText: (text: string) => void
  /** What is said when the recording or the question got lost on the way. */
  failure?: string
}

/** A recording that becomes the words that were heard, wherever one may speak instead of typing. */
export function useSpokenText({ onText, failure = FAILED }: SpokenTextOptions) {
  const { uploadVoiceRecording } = useMediaUpload()
  const [isTranscribing, setIsTranscribing] = useState(false)
  const transcribe = async (recording: VoiceRecordingResult) => {
    const { blob, url, duration } = recording
    URL.revokeObjectURL(url)
    setIsTranscribing(true)
    try {
      const { id } = await uploadVoiceRecording(blob, duration)
      const heard = await AiApi.speechToText({ audioFileId: id, language: 'zh' })
      const result = classifySttResult(heard)
      if (result === 'ok') onText(heard.text!.trim())
      else if (result === 'no_content') earlyToast.info(STT_NO_SPEECH_TEXT)
      else earlyToast.error(FAILED)
    } catch (error) {
      appLogger.warnUnlessTransient('[Voice] 语音输入失败', failureText(error))
      // Minutes of dictation need not be spoken again. A server without ears hears them no better the second time.
      const again = { duration: KEPT_MS, action: { label: '重试', onClick: () => void transcribe(recording) } }
      const isDeaf = error instanceof ApiError && error.code === 'NOT_SET_UP'
      earlyToast.error(messageOf(error, failure), isDeaf ? undefined : again)
    } finally {
      setIsTranscribing(false)
    }
  }
  return { ...useVoiceRecording({ onAudioReady: (recording) => void transcribe(recording) }), isTranscribing }
}
