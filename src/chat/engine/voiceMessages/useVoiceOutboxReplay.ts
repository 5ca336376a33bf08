import { useEffect, useEffectEvent } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { whenMicrophoneCloses } from '@/media/speechFocus'
import type { TurnChat } from '../send/TurnChat'
import type { ChatMessage } from '../types'
import {
  isInVoiceOutbox,
  isKnownOutboxVoice,
  listOutboxVoices,
  outboxVoiceMessage,
  removeOutboxVoice,
  type OutboxVoice,
} from './voiceOutbox'

interface OutboxReplayOptions {
  chat: Pick<TurnChat, 'setMessages'>
  sessionKey: string
  /** No reply is under way, and the conversation is there. */
  isIdle: boolean
  /** `onArrived` is called as soon as the server has it. What the server refuses is not sent again by the clock. */
  send: (voice: OutboxVoice, onArrived: () => Promise<void>) => Promise<'arrived' | 'unheard' | 'refused'>
}

/** The conversations whose queue is on its way. No two surfaces may send the same recording. */
const replays = new Map<string, { hasNews: boolean }>()

/** What is said now would overtake the recordings that are being sent. */
export const isReplayingVoices = (sessionKey: string): boolean => replays.has(sessionKey)

const refused = new Set<string>()

/** So often it is tried again while the link seems to stand. */
const RETRY_MS = 60_000

const isOnline = (): boolean => networkStatusMonitor.get().state === 'online'

/**
 * Shows the recordings that wait, and sends them one after the other as soon as there is a link and the microphone is
 * closed. To be called also when one was added.
 */
export function useVoiceOutboxReplay({ chat, sessionKey, isIdle, send }: OutboxReplayOptions): () => Promise<void> {
  const showWaiting = async () => {
    const waiting = (await listOutboxVoices(sessionKey)).map(outboxVoiceMessage)
    chat.setMessages((messages) => withWaitingVoices(messages, waiting))
    return waiting.length > 0
  }

  const sendAll = async (voices: readonly OutboxVoice[]) => {
    for (const entry of voices) {
      const id = entry.localMessageId
      // The answer would begin while the user speaks, and their own words could not be sent.
      await whenMicrophoneCloses()
      // Deleted meanwhile, or its user has signed out.
      if (!(await isInVoiceOutbox(id))) continue
      chat.setMessages((messages) => messages.filter((message) => message.id !== id))
      const outcome = await send(entry, () => removeOutboxVoice(id))
      if (outcome === 'arrived') continue
      appLogger.warn('[ChatVoiceOutbox] 离线语音重放未成功，保留队列', { id })
      if (outcome === 'unheard') return
      refused.add(id)
    }
  }

  const sendWaiting = async () => {
    const replay = replays.get(sessionKey)!
    const tried = new Set<string>(refused)
    do {
      replay.hasNews = false
      const voices = (await listOutboxVoices(sessionKey)).filter(({ localMessageId }) => !tried.has(localMessageId))
      voices.forEach(({ localMessageId }) => tried.add(localMessageId))
      await sendAll(voices)
      // Another tab may have sent some of them.
      await showWaiting()
    } while (replay.hasNews)
    // In the same step: one that is added now begins a new replay.
    replays.delete(sessionKey)
  }

  const replay = async () => {
    const running = replays.get(sessionKey)
    if (running) {
      running.hasNews = true
      return
    }
    // The end of a reply begins a replay by itself.
    if (!isIdle) return
    try {
      if (!(await showWaiting()) || !isOnline() || replays.has(sessionKey)) return
      replays.set(sessionKey, { hasNews: false })
      await runExclusive(`voice-outbox:${sessionKey}`, sendWaiting).finally(() => replays.delete(sessionKey))
    } catch (failure) {
      appLogger.error('[ChatVoiceOutbox] 离线语音重放异常', { error: String(failure) })
    }
  }

  const replayNow = useEffectEvent(replay)
  useEffect(() => {
    if (!isIdle) return undefined
    void replayNow()
    const timer = setInterval(() => void replayNow(), RETRY_MS)
    const stopListening = whenServerReturns(() => {
      refused.clear()
      void replayNow()
    })
    return () => {
      clearInterval(timer)
      stopListening()
    }
  }, [isIdle, sessionKey])
  return replay
}

/** Copies of a conversation may hold voices that have arrived since, or that this window cannot play any more. */
function withWaitingVoices(messages: ChatMessage[], listed: readonly ChatMessage[]): ChatMessage[] {
  const waiting = listed.filter(({ id }) => isKnownOutboxVoice(id))
  const isListed = ({ id }: ChatMessage) => waiting.some((message) => message.id === id)
  const others = messages.filter(
    (message) => !message.offlineQueued || (isKnownOutboxVoice(message.id) && !isListed(message)),
  )
  return waiting.length || others.length < messages.length ? [...others, ...waiting] : messages
}
