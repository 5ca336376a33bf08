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
  /** Sends what waits in the composer; answers how a question speaks of it. */
  sendAttachments: (message: ComposedMessage) => Promise<{ attached: ChatSendOptions; undelivered: Undelivered }>
  sessionId?: string
  enabled: boolean
}

interface FailedVoice {
  messageId: string
  clientId: string
  recording: VoiceRecordingResult
  question: ChatSendOptions
}

/** Speaks to the assistant: a recording becomes a message, its words a question. */
export function useVoiceMessages({ chat, sendAttachments, sessionId, enabled }: VoiceMessagesOptions) {
  const [failed, setFailed] = useState<FailedVoice[]>([])

  const ask = async (
    recording: VoiceRecordingResult,
    clientId: string,
    question: ChatSendOptions,
    onArrived?: () => Promise<void>,
  ): Promise<SentVoice> => {
    const sending = sendVoice(chat, recording, { sessionId, clientId, question, onArrived })
    const stopWaiting = showWaitingReply(chat)
    const sent = await sending
    stopWaiting()
    const { message, failedId, isCorrected } = sent
    if (failedId) setFailed((others) => [...others, { messageId: failedId, clientId, recording, question }])
    const text = message?.content || message?.voiceText || ''
    // The user may be speaking again: a reply that begins now would end the recording.
    if (onArrived) await whenMicrophoneCloses()
    if (message && !isCorrected && text.trim() && !isSttPlaceholderText(text))
      await chat.sendMessage(message.id, text, { skipUserMessage: true, ...question })
    return sent
  }

  const isOnline = () => networkStatusMonitor.get().state === 'online'
  const sessionKey = sessionId ?? DEFAULT_CHAT_SESSION_ID

  /** It waits on the device: for the link, the end of a reply, or what was said before. */
  const queue = async (recording: VoiceRecordingResult, clientId: string, question: ChatSendOptions) => {
    const entry = await enqueueOfflineVoice(recording, { sessionId, clientId, question })
    if (!entry) return false
    chat.setMessages((messages) => [...messages, outboxVoiceMessage(entry)])
    chat.scrollToBottomOnSend()
    return true
  }

  /** `message` is what waits in the composer besides. */
  const sendAudio = async (recording: VoiceRecordingResult, message: ComposedMessage): Promise<Undelivered> => {
    const clientId = generateUuid()
    const chosen = choicesOf(message)
    if (!isOnline() && (await queue(recording, clientId, chosen))) {
      // The quote goes, the attachments wait for the next question.
      message.onShown?.([])
      return {}
    }
    // The device itself may end a recording during a reply. Its answer would come between the words of that one.
    const mustWait = chat.isLoading || isReplayingVoices(sessionKey)
    const { attached, undelivered } = await sendAttachments(message)
    const quote = message.quoted && { quotedMessageId: message.quoted.id }
    const question = { ...chosen, ...attached, ...quote }
    if (mustWait && (await queue(recording, clientId, question))) void replayWaiting()
    else await ask(recording, clientId, question)
    return undelivered
  }

  const retryVoice = async () => {
    // The recordings are nowhere else: they leave the list only when they can go.
    if (chat.isLoading) return earlyToast.info('正在回复，稍后再点')
    setFailed([])
    chat.setMessages((messages) => messages.filter(({ id }) => !failed.some(({ messageId }) => messageId === id)))
    for (const { recording, clientId, question } of failed)
      if (isOnline() || !(await queue(recording, clientId, question))) await ask(recording, clientId, question)
  }

  const replayWaiting = useVoiceOutboxReplay({
    chat,
    sessionKey,
    isIdle: enabled && !chat.isLoading && !chat.isInitializing,
    // What the user is just putting together does not go along with what was said earlier.
    send: async (voice, onArrived) => {
      const { message, isRefused } = await ask(voice, voice.clientId, voice.question ?? {}, onArrived)
      return message ? 'arrived' : isRefused ? 'refused' : 'unheard'
    },
  })
  return { sendAudio, retryVoice: failed.length ? () => void retryVoice() : undefined }
}

/** Shows a reply that is coming while the server finds the words. */
function showWaitingReply(chat: TurnChat): () => void {
  // Not the id of a reply: the answer to a question typed meanwhile would take its place, above that question.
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
