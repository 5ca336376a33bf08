import { useState } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { generateUuid } from '@/core/storage/generateUuid'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { isSttPlaceholderText } from '../messages/speechResults'
import type { TurnChat } from '../send/TurnChat'
import type { useMessageEditActions } from '../send/useMessageEditActions'
import type { ChatMessage } from '../types'
import type { ChatSendOptions } from '../useChatController'
import { sendVoice, type SentVoice } from './sendVoice'
import { useVoiceOutboxReplay } from './useVoiceOutboxReplay'
import { enqueueOfflineVoice, outboxVoiceMessage } from './voiceOutbox'

interface VoiceMessagesOptions {
  chat: TurnChat & { isLoading: boolean; isInitializing: boolean }
  edits: Pick<ReturnType<typeof useMessageEditActions>, 'quotedMessage' | 'handleCancelQuote'>
  /** Sends what waits in the composer; answers how a question speaks of it. */
  sendAttachments: () => Promise<ChatSendOptions>
  sessionId?: string
  enabled: boolean
}

interface FailedVoice {
  messageId: string
  clientId: string
  recording: VoiceRecordingResult
}

/** Speaks to the assistant: a recording becomes a message, its words a question. */
export function useVoiceMessages({ chat, edits, sendAttachments, sessionId, enabled }: VoiceMessagesOptions) {
  const [failed, setFailed] = useState<FailedVoice[]>([])

  const ask = async (
    recording: VoiceRecordingResult,
    clientId: string,
    questionOptions: ChatSendOptions,
    onArrived?: () => Promise<void>,
  ): Promise<SentVoice> => {
    const sending = sendVoice(chat, recording, { sessionId, clientId, onArrived })
    const stopWaiting = showWaitingReply(chat)
    const sent = await sending
    stopWaiting()
    const { message } = sent
    const text = message?.content || message?.voiceText || ''
    if (message && text.trim() && !isSttPlaceholderText(text))
      await chat.sendMessage(message.id, text, { skipUserMessage: true, ...questionOptions })
    return sent
  }

  const send = async (recording: VoiceRecordingResult, clientId: string) => {
    // Its answer would come between the words of the one under way.
    if (chat.isLoading) return
    const isOnline = networkStatusMonitor.get().state === 'online'
    const entry = isOnline ? null : await enqueueOfflineVoice(recording, sessionId, clientId)
    const { quotedMessage } = edits
    edits.handleCancelQuote()
    if (entry) {
      chat.setMessages((messages) => [...messages, outboxVoiceMessage(entry)])
      chat.scrollToBottomOnSend()
      return
    }
    const attached = await sendAttachments()
    const quote = quotedMessage && { quotedMessageId: quotedMessage.id }
    const { failedId } = await ask(recording, clientId, { ...attached, ...quote })
    if (failedId) setFailed((others) => [...others, { messageId: failedId, clientId, recording }])
  }

  const retryVoice = async () => {
    setFailed([])
    chat.setMessages((messages) => messages.filter(({ id }) => !failed.some(({ messageId }) => messageId === id)))
    for (const { recording, clientId } of failed) await send(recording, clientId)
  }

  useVoiceOutboxReplay({
    chat,
    sessionKey: sessionId ?? DEFAULT_CHAT_SESSION_ID,
    isIdle: enabled && !chat.isLoading && !chat.isInitializing,
    // What the user is just putting together does not go along with what was said earlier.
    send: async (voice, onArrived) => Boolean((await ask(voice, voice.clientId, {}, onArrived)).message),
  })
  const sendAudio = (recording: VoiceRecordingResult) => send(recording, generateUuid())
  return { sendAudio, retryVoice: failed.length ? () => void retryVoice() : undefined }
}

/** Somebody has listened, and looks for the words. */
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
