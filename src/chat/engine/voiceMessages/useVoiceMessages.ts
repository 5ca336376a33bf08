import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/base/chatLinks'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { TurnChat } from '../send/TurnChat'
import type { useMessageEditActions } from '../send/useMessageEditActions'
import { isSttPlaceholderText } from '../speechResults'
import type { ChatMessage } from '../types'
import { sendVoice } from './sendVoice'
import { enqueueOfflineVoice, listOutboxVoices, outboxVoiceMessage, removeOutboxVoice } from './voiceOutbox'

interface VoiceMessagesOptions {
  chat: TurnChat & { isLoading: boolean; isInitializing: boolean }
  edits: Pick<ReturnType<typeof useMessageEditActions>, 'quotedMessage' | 'handleCancelQuote'>
  sessionId?: string
  enabled: boolean
}

/** The conversations whose queue is on its way. No two surfaces may send the same recording. */
const replaying = new Set<string>()

const isOnline = (): boolean => networkStatusMonitor.get().state === 'online'

/** Speaks to the assistant: a recording becomes a message, its words a question. */
export function useVoiceMessages({ chat, edits, sessionId, enabled }: VoiceMessagesOptions) {
  const sessionKey = sessionId ?? DEFAULT_CHAT_SESSION_ID
  /** The last recording that did not arrive. */
  const [failed, setFailed] = useState<VoiceRecordingResult | null>(null)

  /** What became of it: sent, waiting on the device, or lost for now. */
  const answer = async (recording: VoiceRecordingResult, isFromOutbox: boolean) => {
    const { quotedMessage } = edits
    edits.handleCancelQuote()
    const { message, isQueued } = await sendVoice(chat, recording, { sessionId, skipOfflineQueue: isFromOutbox })
    if (!message) return isQueued ? 'queued' : 'failed'
    const text = message.content || message.voiceText || ''
    if (text.trim() && !isSttPlaceholderText(text))
      await chat.sendMessage(message.id, text, {
        skipUserMessage: true,
        ...(quotedMessage && { quotedMessageId: quotedMessage.id }),
      })
    return 'sent'
  }

  const sendAudio = async (recording: VoiceRecordingResult) => {
    if (chat.isLoading) return
    setFailed(null)
    const entry = isOnline() ? null : await enqueueOfflineVoice(recording.blob, recording.duration, sessionId)
    if (entry) {
      chat.setMessages((messages) => [...messages, outboxVoiceMessage(entry, recording.url)])
      chat.scrollToBottomOnSend()
      edits.handleCancelQuote()
    } else if ((await answer(recording, false)) === 'failed') setFailed(recording)
  }

  const retry = () => {
    if (!failed) return
    chat.setMessages((messages) => messages.filter(({ type, error }) => type !== 'voice' || !error))
    void sendAudio(failed)
  }

  useOutboxReplay({ chat, sessionKey, enabled, send: (recording) => answer(recording, true) })
  return { sendAudio, retryVoice: failed ? retry : undefined }
}

interface OutboxReplayOptions {
  chat: VoiceMessagesOptions['chat']
  sessionKey: string
  enabled: boolean
  send: (recording: VoiceRecordingResult) => Promise<'sent' | 'queued' | 'failed'>
}

/** Shows what waits, and sends it one after the other as soon as there is a link and nobody speaks. */
function useOutboxReplay({ chat, sessionKey, enabled, send }: OutboxReplayOptions): void {
  const isIdle = enabled && !chat.isLoading && !chat.isInitializing
  const urls = useRef(new Map<string, string>())

  const show = (message: ChatMessage) =>
    chat.setMessages((messages) => (messages.some(({ id }) => id === message.id) ? messages : [...messages, message]))
  const hide = (id: string) => chat.setMessages((messages) => messages.filter((message) => message.id !== id))

  const replay = useEffectEvent(async () => {
    if (replaying.has(sessionKey)) return
    const entries = await listOutboxVoices(sessionKey)
    // Somebody else was faster, and has taken them out of the list already.
    if (replaying.has(sessionKey)) return
    const withUrls = entries.map((entry) => {
      const url = urls.current.get(entry.localMessageId) ?? URL.createObjectURL(entry.blob)
      urls.current.set(entry.localMessageId, url)
      return { ...entry, url }
    })
    withUrls.forEach((entry) => show(outboxVoiceMessage(entry, entry.url)))
    if (!withUrls.length || !isOnline()) return
    replaying.add(sessionKey)
    try {
      for (const entry of withUrls) {
        hide(entry.localMessageId)
        // One that arrived is done, also when nothing could be heard in it.
        if ((await send(entry)) !== 'sent') {
          appLogger.warn('[ChatVoiceOutbox] 离线语音重放未成功，保留队列', { id: entry.localMessageId })
          show(outboxVoiceMessage(entry, entry.url))
          return
        }
        await removeOutboxVoice(entry.localMessageId)
      }
    } catch (failure) {
      appLogger.error('[ChatVoiceOutbox] 离线语音重放异常', { error: String(failure) })
    } finally {
      replaying.delete(sessionKey)
    }
  })

  useEffect(() => {
    if (!isIdle) return undefined
    void replay()
    return networkStatusMonitor.subscribe(() => {
      if (isOnline()) void replay()
    })
  }, [isIdle, sessionKey])
}
