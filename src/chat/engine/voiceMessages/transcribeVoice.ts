import { appLogger } from '@/core/log/appLogger'
import { isTransientNetworkError } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { classifySttResult, STT_FAILED_TEXT, STT_NO_SPEECH_TEXT } from '../messages/speechResults'
import type { ChatMessage } from '../types'
import { isRecognitionMissing } from './showTranscriptionError'

const persistVoiceText = (id: string, text: string): Promise<unknown> =>
  MessageApi.updateVoiceText(id, text).catch((failure: unknown) =>
    appLogger.error('[SendVoice] Failed to persist STT text', { error: String(failure) }),
  )

/** Removes filler words and slips of the tongue from a transcript. If that fails, returns the transcript unchanged. */
export async function polishVoiceTextSafely(text: string, messageId?: string): Promise<string> {
  try {
    const { polishedText } = await AiApi.polishVoiceText({ text, messageId })
    return polishedText?.trim() || text
  } catch (failure) {
    if (isTransientNetworkError(failure))
      appLogger.warn('[SendVoice] 语音润色失败（网络类），已回退原文', { error: String(failure) })
    else appLogger.error('[SendVoice] Voice text polish failed', { error: String(failure) })
    return text
  }
}

/** Transcribes a voice message and shows each intermediate result. If it fails, the message keeps its audio. */
export async function transcribeVoice(
  message: ChatMessage,
  audioFileId: string,
  show: (message: ChatMessage) => void,
): Promise<ChatMessage> {
  const showText = (voiceText: string, content = voiceText): ChatMessage => {
    const next = { ...message, voiceText, content, sending: false }
    show(next)
    return next
  }
  try {
    const heard = await AiApi.speechToText({ audioFileId, language: 'zh' })
    const result = classifySttResult(heard)
    if (result !== 'ok') {
      const text = result === 'no_content' ? STT_NO_SPEECH_TEXT : STT_FAILED_TEXT
      await persistVoiceText(message.id, text)
      return showText(text)
    }
    const text = heard.text!
    const stored = persistVoiceText(message.id, text)
    const asHeard = showText(text)
    await stored
    const polished = await polishVoiceTextSafely(text, message.id)
    return polished === text.trim() ? asHeard : showText(text, polished)
  } catch (failure) {
    appLogger.error('STT+Polish failed', { error: String(failure) })
    earlyToast.error(messageOf(failure, '语音识别失败，请重试'))
    // If the server has no speech recognition, leave the message without a text instead of marking it as failed.
    if (isRecognitionMissing(failure)) return showText('')
    await persistVoiceText(message.id, STT_FAILED_TEXT)
    return showText(STT_FAILED_TEXT)
  }
}
