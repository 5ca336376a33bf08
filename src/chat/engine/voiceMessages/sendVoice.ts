import { shouldSendLater, shouldUseLocalFallback } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { removeIfDeletedWhileSending, wasDeletedWhileSending } from '@/services/deletedWhileSending'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { rowKeyOf } from '../messages/messageIds'
import type { TurnChat } from '../send/TurnChat'
import type { ChatMessage } from '../types'
import { transcribeVoice } from './transcribeVoice'
import { enqueueOfflineVoice, storeVoiceWhileSending, outboxVoiceMessage, type VoiceDestination } from './voiceOutbox'

const RECOGNISING = '语音识别中...'
const FAILED = '发送失败'

export interface SentVoice {
  /** The sent message with its transcript. Undefined if it could not be sent. */
  message?: ChatMessage
  /** Id of the failed message in the list. */
  failedId?: string
  /** The user has edited the text during the transcription. The edited text was already sent to the assistant. */
  isCorrected?: boolean
  /** The server has refused the recording. */
  isRefused?: boolean
}

interface VoiceSendOptions extends VoiceDestination {
  /** The key under which the recording is stored until it is sent. */
  storageKey: string
  /** The same for every attempt to send this recording, so that the server creates only one message. */
  clientId: string
  /** Only for recordings from the outbox. Removes the recording from it, as soon as the server has the message. */
  onArrived?: () => Promise<void>
}

/** Sends a recording as a voice message and transcribes it. */
export async function sendVoice(
  chat: Pick<TurnChat, 'setMessages' | 'scrollToBottomOnSend' | 'uploadVoiceRecording'>,
  recording: VoiceRecordingResult,
  { sessionId, storageKey, clientId, question, onArrived }: VoiceSendOptions,
): Promise<SentVoice> {
  const { blob, url, duration } = recording
  const stored: VoiceDestination = { sessionId: storageKey, clientId, question }
  const references = question?.references
  const id = `voice-temp-${Date.now()}`
  let shownId = id
  /** The text that was shown last. If the message has another one, the user has edited it during the transcription. */
  let heard: string | undefined = RECOGNISING
  let isCorrected = false
  /** Replaces the message in the list. Its id changes when the server has stored it, but its `rowId` stays the same. */
  const show = (message: ChatMessage) => {
    const [replaced, before] = [shownId, heard]
    shownId = message.id
    heard = message.content
    chat.setMessages((messages) =>
      messages
        // Remove the server's copy, which the list may contain if the response to an earlier attempt was lost.
        .filter((each) => each.id === replaced || each.id !== message.id)
        .map((each) => {
          if (each.id !== replaced) return each
          // The server's copy has no text until the transcript is finished, so an empty text isn't an edit.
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
  // A recording from the outbox is already stored on the device, so don't store it again.
  const kept = onArrived ? undefined : storeVoiceWhileSending(recording, stored)
  const letGo = async () => (await kept)?.()
  /** Called if the user has deleted the message meanwhile. Deletes all stored copies of the recording. */
  const discard = async (): Promise<SentVoice> => {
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
    if (await removeIfDeletedWhileSending(id, () => AiApi.deleteMessage(created.id))) return discard()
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
    if (wasDeletedWhileSending(id)) return {}
    // Call `show` again, because it also notices whether the user has edited the text since the last call.
    show(spoken)
    return { message: spoken, isCorrected }
  } catch (failure) {
    if (wasDeletedWhileSending(id)) return discard()
    const isUnreachable = shouldUseLocalFallback(failure)
    if (!isUnreachable) earlyToast.error(messageOf(failure, '语音发送失败，请重试'))
    if (onArrived) {
      // The outbox shows its own message for this recording. Remove this one, or the user would see two.
      chat.setMessages((messages) => messages.filter((each) => each.id !== shownId))
      return { isRefused: !isUnreachable }
    }
    const entry = shouldSendLater(failure) && (await enqueueOfflineVoice(recording, stored))
    // If the session has ended, the outbox refuses the recording. Then the copy made above stays on the device, and is
    // sent after the next sign-in.
    if (getCurrentUserId()) void letGo()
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
