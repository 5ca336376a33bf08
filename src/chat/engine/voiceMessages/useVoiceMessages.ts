import { useState } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { generateUuid } from '@/core/storage/generateUuid'
import { whenMicrophoneCloses } from '@/media/speechFocus'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { earlyToast } from '@/ui/overlays/earlyToast'
import type { ComposedMessage, Undelivered } from '../Conversation'
import { isSttPlaceholderText } from '../messages/speechResults'
import { choicesOf } from '../send/sendComposedMessage'
import type { TurnChat } from '../send/TurnChat'
import type { ChatMessage } from '../types'
import type { ChatSendOptions } from '../useChatController'
import { sendVoice, type SentVoice } from './sendVoice'
import { isReplayingVoices, useVoiceOutboxReplay } from './useVoiceOutboxReplay'
import { enqueueOfflineVoice, outboxVoiceMessage } from './voiceOutbox'

interface VoiceMessagesOptions {
  chat: TurnChat & { isLoading: boolean; isInitializing: boolean }
  /** Sends the attachments in the composer. `attached` lists them for the question, which is sent afterwards. */
  sendAttachments: (message: ComposedMessage) => Promise<{ attached: ChatSendOptions; undelivered: Undelivered }>
  sessionId?: string
  /** The key under which recordings are stored until they are sent. Default: `sessionId`. */
  storageKey?: string
  enabled: boolean
}

interface FailedVoice {
  messageId: string
  clientId: string
  recording: VoiceRecordingResult
  question: ChatSendOptions
}

/** Sends recordings to the assistant: each becomes a voice message, and its transcript is the question. */
export function useVoiceMessages(options: VoiceMessagesOptions) {
  const { chat, sendAttachments, sessionId, storageKey = sessionId ?? DEFAULT_CHAT_SESSION_ID, enabled } = options
  const [failed, setFailed] = useState<FailedVoice[]>([])

  const ask = async (
    recording: VoiceRecordingResult,
    clientId: string,
    question: ChatSendOptions,
    onArrived?: () => Promise<void>,
  ): Promise<SentVoice> => {
    const sending = sendVoice(chat, recording, { sessionId, storageKey, clientId, question, onArrived })
    const stopWaiting = showWaitingReply(chat)
    const sent = await sending
    stopWaiting()
    const { message, failedId, isCorrected } = sent
    if (failedId) setFailed((others) => [...others, { messageId: failedId, clientId, recording, question }])
    const text = message?.content || message?.voiceText || ''
    // Wait if the user is recording again. The question below starts a reply, and while a reply is streaming, the new
    // recording could not be sent.
    if (onArrived) await whenMicrophoneCloses()
    if (message && !isCorrected && text.trim() && !isSttPlaceholderText(text))
      await chat.sendMessage(message.id, text, { skipUserMessage: true, ...question })
    return sent
  }

  const isOnline = () => networkStatusMonitor.get().state === 'online'

  /** Puts a recording into the outbox, where it waits for the connection, the end of a reply or earlier recordings. */
  const queue = async (recording: VoiceRecordingResult, clientId: string, question: ChatSendOptions) => {
    const entry = await enqueueOfflineVoice(recording, { sessionId: storageKey, clientId, question })
    if (!entry) return false
    chat.setMessages((messages) => [...messages, outboxVoiceMessage(entry)])
    chat.scrollToBottomOnSend()
    return true
  }

  /** `message` has the attachments and the quote of the composer. */
  const sendAudio = async (recording: VoiceRecordingResult, message: ComposedMessage): Promise<Undelivered> => {
    const clientId = generateUuid()
    const chosen = { ...choicesOf(message), ...(message.quoted && { quotedMessageId: message.quoted.id }) }
    if (!isOnline() && (await queue(recording, clientId, chosen))) {
      // An empty list, because the attachments aren't sent with this recording. They stay in the composer.
      message.onShown?.([])
      return {}
    }
    // A recording may end during a reply, for example if the microphone is unplugged. It is then sent after the reply.
    const mustWait = chat.isLoading || isReplayingVoices(storageKey)
    const { attached, undelivered } = await sendAttachments(message)
    const question = { ...chosen, ...attached }
    if (mustWait && (await queue(recording, clientId, question))) void replayWaiting()
    else await ask(recording, clientId, question)
    return undelivered
  }

  const retryVoice = async () => {
    // Failed recordings exist only in this list, so they must not be removed from it before they can be sent.
    if (chat.isLoading) return earlyToast.info('正在回复，稍后再点')
    setFailed([])
    chat.setMessages((messages) => messages.filter(({ id }) => !failed.some(({ messageId }) => messageId === id)))
    for (const { recording, clientId, question } of failed)
      if (isOnline() || !(await queue(recording, clientId, question))) await ask(recording, clientId, question)
  }

  const replayWaiting = useVoiceOutboxReplay({
    chat,
    storageKey,
    sessionId,
    isIdle: enabled && !chat.isLoading && !chat.isInitializing,
    // Use only the attachments that were stored with the recording. Those in the composer belong to the next question.
    send: async (voice, onArrived) => {
      const { message, isRefused } = await ask(voice, voice.clientId, voice.question ?? {}, onArrived)
      return message ? 'arrived' : isRefused ? 'refused' : 'unsent'
    },
  })
  return { sendAudio, retryVoice: failed.length ? () => void retryVoice() : undefined }
}

/** Shows a placeholder for the reply while the recording is being transcribed. Returns a function that removes it. */
function showWaitingReply(chat: TurnChat): () => void {
  const id = `voice-temp-reply-${Date.now()}`
  const now = new Date().toISOString()
  const waiting: ChatMessage = {
    id,
    type: 'bot',
    role: 'assistant',
    content: '',
    isStreaming: true,
    timestamp: now,
    createdAt: now,
  }
  chat.setMessages((messages) => [...messages, waiting])
  chat.scrollToBottomOnSend()
  return () => chat.setMessages((messages) => messages.filter((message) => message.id !== id))
}
