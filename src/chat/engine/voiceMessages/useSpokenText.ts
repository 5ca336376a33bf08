import { useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { classifySttResult, STT_NO_SPEECH_TEXT } from '../messages/speechResults'
import { showTranscriptionError } from './showTranscriptionError'

const FAILED = '语音识别失败，请重试'

interface SpokenTextOptions {
  onText: (text: string) => void
  /** Error message for a failed upload or request. */
  failure?: string
  /** Whether speech that is still being recorded when the screen is left is transcribed, too. */
  keepsLast?: boolean
}

/** Records speech and passes the transcript to `onText`, for text fields that also take speech. */
export function useSpokenText({ onText, failure = FAILED, keepsLast }: SpokenTextOptions) {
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
      showTranscriptionError(error, failure, () => void transcribe(recording))
    } finally {
      setIsTranscribing(false)
    }
  }
  return {
    ...useVoiceRecording({ onAudioReady: (recording) => void transcribe(recording), keepsLast }),
    isTranscribing,
  }
}
