import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { classifySttResult, isSttPlaceholderText, STT_NO_SPEECH_TEXT } from './messages/speechResults'
import type { ChatMessage } from './types'
import { polishVoiceTextSafely } from './voiceMessages/transcribeVoice'

const isTemporary = (id: string | undefined): boolean => !id || id.startsWith('voice-temp-')

/** The recording has not been uploaded yet, so the server can't transcribe it. */
export const isUnsentVoice = ({ offlineQueued, audioFileId, audioUrl }: ChatMessage): boolean =>
  Boolean(offlineQueued) || (isTemporary(audioFileId) && !/^https?:/.test(audioUrl ?? ''))

/** Ids of the messages that are being transcribed. A second press on the button is ignored. */
const converting = new Set<string>()

/** Returns true if the user has edited the text during the transcription. It must not be overwritten then. */
async function isCorrected({ id, content: before }: ChatMessage, heard: readonly string[]): Promise<boolean> {
  const { content } = await MessageApi.getById(id)
  return Boolean(content) && content !== before && !heard.includes(content!) && !isSttPlaceholderText(content)
}

/**
 * Transcribes a sent voice message again and stores the text on the server. Returns undefined if there is no new text.
 */
export async function convertVoiceToText(
  message: ChatMessage,
): Promise<Pick<ChatMessage, 'voiceText' | 'content'> | undefined> {
  const { id, audioFileId, audioUrl, offlineQueued } = message
  if (isUnsentVoice(message)) {
    if (offlineQueued) toast.info('语音还在本机排队，联网后会自动发送')
    else toast.error('这段语音还没有发送成功，请重发或重新录制')
    return undefined
  }
  if (converting.has(id)) return undefined
  converting.add(id)
  try {
    const heard = await AiApi.speechToText(isTemporary(audioFileId) ? { audioUrl } : { audioFileId })
    const result = classifySttResult(heard)
    if (result === 'failed') throw new Error('no words')
    if (result === 'no_content') toast.info(STT_NO_SPEECH_TEXT)
    const voiceText = result === 'ok' ? heard.text!.trim() : STT_NO_SPEECH_TEXT
    await MessageApi.updateVoiceText(id, voiceText)
    const content = result === 'ok' ? await polishVoiceTextSafely(voiceText, id) : voiceText
    if (await isCorrected(message, [voiceText, content])) return undefined
    await MessageApi.updateContent(id, content)
    return { voiceText, content }
  } catch (failure) {
    appLogger.error('Convert to text failed:', { messageId: id, error: failureText(failure) })
    toast.error(messageOf(failure, '识别失败，请稍后重试'))
    return undefined
  } finally {
    converting.delete(id)
  }
}
