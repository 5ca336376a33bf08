import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { classifySttResult, STT_NO_SPEECH_TEXT } from './messages/speechResults'
import type { ChatMessage } from './types'
import { polishVoiceTextSafely } from './voiceMessages/transcribeVoice'

type ChangeMessage = (id: string, change: Partial<ChatMessage>) => void

const isTemporary = (id: string | undefined): boolean => !id || id.startsWith('voice-temp-')

/** The server has never had the recording, so it can't listen to it. */
export const isUnsentVoice = ({ offlineQueued, audioFileId, audioUrl }: ChatMessage): boolean =>
  Boolean(offlineQueued) || (isTemporary(audioFileId) && !/^https?:/.test(audioUrl ?? ''))

/** Messages being listened to: a second press starts nothing. */
const converting = new Set<string>()

/** Listens to a sent recording once more, and puts its words into the message. */
export async function convertVoiceToText(message: ChatMessage, change: ChangeMessage): Promise<void> {
  const { id, audioFileId, audioUrl, offlineQueued } = message
  if (isUnsentVoice(message)) {
    if (offlineQueued) toast.info('语音还在本机排队，联网后会自动发送')
    else toast.error('这段语音还没有发送成功，请重发或重新录制')
    return
  }
  if (converting.has(id)) return
  converting.add(id)
  try {
    const heard = await AiApi.speechToText(isTemporary(audioFileId) ? { audioUrl } : { audioFileId })
    const result = classifySttResult(heard)
    if (result === 'failed') throw new Error(heard.text || 'no words')
    const text = result === 'ok' ? heard.text!.trim() : STT_NO_SPEECH_TEXT
    change(id, { voiceText: text, content: text })
    await MessageApi.updateVoiceText(id, text)
    if (result === 'ok') change(id, { content: await polishVoiceTextSafely(text, id) })
    else {
      toast.info(STT_NO_SPEECH_TEXT)
      await MessageApi.updateContent(id, text)
    }
  } catch (failure) {
    appLogger.error('Convert to text failed:', { messageId: id, error: failureText(failure) })
    toast.error('识别失败，请稍后重试')
  } finally {
    converting.delete(id)
  }
}
