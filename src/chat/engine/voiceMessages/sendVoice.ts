import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { isTakenBack, wasDeletedOnTheWay } from '@/services/deletedOnTheWay'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { rowKeyOf } from '../messages/messageIds'
import type { TurnChat } from '../send/TurnChat'
import type { ChatMessage } from '../types'
import { transcribeVoice } from './transcribeVoice'
import { enqueueOfflineVoice, keepWhileSending, outboxVoiceMessage, type VoiceDestination } from './voiceOutbox'

const RECOGNISING = '语音识别中...'
const FAILED = '发送失败'

export interface SentVoice {
  /** With its words, if any were heard; none when it never arrived. */
  message?: ChatMessage
  /** The message that shows that it could not be sent. */
  failedId?: string
  /** The user has put its words right meanwhile, and asked with them. */
  isCorrected?: boolean
  /** The server has heard it and won't take it. */
  isRefused?: boolean
}

interface VoiceSendOptions extends VoiceDestination {
  /** Stays with the recording however often it is sent, so that the server makes one message of it. */
  clientId: string
  /** For one that comes from the queue: it leaves that as soon as the server has it, and stays there until then. */
  onArrived?: () => Promise<void>
}

/** Brings a recording to the server as a voice message, and finds its words. */
export async function sendVoice(
  chat: Pick<TurnChat, 'setMessages' | 'scrollToBottomOnSend' | 'uploadVoiceRecording'>,
  recording: VoiceRecordingResult,
  { onArrived, ...destination }: VoiceSendOptions,
): Promise<SentVoice> {
  const { blob, url, duration } = recording
  const { sessionId, clientId, question } = destination
  const references = question?.references
  const id = `voice-temp-${Date.now()}`
  let shownId = id
  /** What was heard last. Other words are the user's, who puts them right while they are still being polished. */
  let heard: string | undefined = RECOGNISING
  let isCorrected = false
  /** The message changes its id on the way; it stays one row. */
  const show = (message: ChatMessage) => {
    const [replaced, before] = [shownId, heard]
    shownId = message.id
    heard = message.content
    chat.setMessages((messages) =>
      messages
        // Where an earlier answer was lost, the server's copy may stand there already.
        .filter((each) => each.id === replaced || each.id !== message.id)
        .map((each) => {
          if (each.id !== replaced) return each
          // The server's copy has no words until they are polished.
          isCorrected ||= Boolean(each.content) && each.content !== before
          return isCorrected ? each : { ...message, rowId: rowKeyOf(each) }
        }),
    )
  }
  const temporary: ChatMessage = {
    id,
    type: 'voice',
    role: 'user',
    audioFileId: id,
    audioUrl: url,
    duration,
    content: RECOGNISING,
    voiceText: RECOGNISING,
    timestamp: new Date().toISOString(),
    createdAt: new Date().toISOString(),
    sending: true,
    sessionId,
    references,
  }
  chat.setMessages((messages) => [...messages, temporary])
  chat.scrollToBottomOnSend()
  // What comes from the queue stays there until it has arrived.
  const kept = onArrived ? undefined : keepWhileSending(recording, destination)
  const letGo = async () => (await kept)?.()
  /** The user has deleted it meanwhile: nothing keeps it any more. */
  const leaveOut = async (): Promise<SentVoice> => {
    await onArrived?.()
    void letGo()
    return {}
  }
  try {
    const upload = await chat.uploadVoiceRecording(blob, duration)
    const created = (await MessageApi.createVoice({
      clientId,
      audioFileId: upload.id,
      audioUrl: upload.url,
      duration,
      source: 'chat',
      sessionId,
      references,
      clientHandledStt: true,
    })) as unknown as ChatMessage | undefined
    if (!created) throw new Error('语音消息没有创建')
    if (await isTakenBack(id, () => AiApi.deleteMessage(created.id))) return leaveOut()
    const message = {
      ...temporary,
      ...created,
      audioUrl: upload.url,
      voiceText: RECOGNISING,
      content: RECOGNISING,
      sending: false,
    }
    show(message)
    await onArrived?.()
    void letGo()
    URL.revokeObjectURL(url)
    const spoken = await transcribeVoice(message, upload.id, show)
    if (wasDeletedOnTheWay(id)) return {}
    // Nothing is shown anew where polishing has changed nothing.
    show(spoken)
    return { message: spoken, isCorrected }
  } catch (failure) {
    if (wasDeletedOnTheWay(id)) return leaveOut()
    const isUnheard = shouldUseLocalFallback(failure)
    if (!isUnheard) earlyToast.error(messageOf(failure, '语音发送失败，请重试'))
    if (onArrived) {
      // The queue shows it again.
      chat.setMessages((messages) => messages.filter((each) => each.id !== shownId))
      return { isRefused: !isUnheard }
    }
    const entry = isUnheard && (await enqueueOfflineVoice(recording, destination))
    void letGo()
    if (entry) {
      appLogger.info('[SendVoice] 网络失败，已转离线队列', { id: entry.localMessageId })
      show(outboxVoiceMessage(entry))
      return {}
    }
    appLogger.error('Failed to send voice message', { error: String(failure) })
    show({ ...temporary, sending: false, error: true, content: FAILED, voiceText: FAILED })
    return { failedId: id }
  }
}
