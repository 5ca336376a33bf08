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
  /** The key under which the recordings of the conversation are stored. */
  storageKey: string
  /** Some recordings are stored under this id: those made while the record that the chat is about couldn't be loaded. */
  sessionId?: string
  /** True if the conversation is loaded and no reply is streaming. */
  isIdle: boolean
  /**
   * Sends one recording. Must call `onArrived` as soon as the server has the message. A recording that the server has
   * refused is sent again only after the connection was lost and is back, or after a restart of the app.
   */
  send: (voice: OutboxVoice, onArrived: () => Promise<void>) => Promise<'arrived' | 'unsent' | 'refused'>
}

/** Running replays by conversation, so that two views never send the same recording. */
const replays = new Map<string, { hasNews: boolean }>()

/** Returns true while earlier recordings are being sent. A new one must then wait, or it would arrive before them. */
export const isReplayingVoices = (storageKey: string): boolean => replays.has(storageKey)

const refused = new Set<string>()

/** Interval between attempts while the device seems to be online. */
const RETRY_MS = 60_000

const isOnline = (): boolean => networkStatusMonitor.get().state === 'online'

/**
 * Shows the recordings in the outbox, and sends them one after the other when the device is online and the microphone
 * is closed. Call the returned function when a recording was added.
 */
export function useVoiceOutboxReplay(options: OutboxReplayOptions): () => Promise<void> {
  const { chat, storageKey, sessionId = storageKey, isIdle, send } = options
  const showWaiting = async () => {
    const waiting = (await listOutboxVoices(storageKey, sessionId)).map(outboxVoiceMessage)
    chat.setMessages((messages) => withWaitingVoices(messages, waiting))
    return waiting.length > 0
  }

  const sendAll = async (voices: readonly OutboxVoice[]) => {
    for (const entry of voices) {
      const id = entry.localMessageId
      // Wait until the user has finished recording. Sending starts a reply, and while a reply is streaming, the new
      // recording could not be sent.
      await whenMicrophoneCloses()
      // Skip a recording that was deleted meanwhile, or whose user has signed out.
      if (!(await isInVoiceOutbox(id))) continue
      chat.setMessages((messages) => messages.filter((message) => message.id !== id))
      const outcome = await send(entry, () => removeOutboxVoice(id))
      if (outcome === 'arrived') continue
      appLogger.warn('[ChatVoiceOutbox] 离线语音重放未成功，保留队列', { id })
      if (outcome === 'unsent') return
      refused.add(id)
    }
  }

  const sendWaiting = async () => {
    const replay = replays.get(storageKey)!
    const tried = new Set<string>(refused)
    do {
      replay.hasNews = false
      const voices = (await listOutboxVoices(storageKey, sessionId)).filter(
        ({ localMessageId }) => !tried.has(localMessageId),
      )
      voices.forEach(({ localMessageId }) => tried.add(localMessageId))
      await sendAll(voices)
      // Another tab may have sent some of the recordings, so the list is updated.
      await showWaiting()
    } while (replay.hasNews)
    // Don't `await` anything after the loop: a recording that is added meanwhile would wait for the next attempt.
    replays.delete(storageKey)
  }

  const replay = async () => {
    const running = replays.get(storageKey)
    if (running) {
      running.hasNews = true
      return
    }
    // When the reply has ended, the effect below starts a replay.
    if (!isIdle) return
    try {
      if (!(await showWaiting()) || !isOnline() || replays.has(storageKey)) return
      replays.set(storageKey, { hasNews: false })
      await runExclusive(`voice-outbox:${storageKey}`, sendWaiting).finally(() => replays.delete(storageKey))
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
  }, [isIdle, storageKey])
  return replay
}

/**
 * Replaces the queued voice messages in the list with those in the outbox. If the list comes from a cache, some of its
 * voice messages may have been sent since, or can no longer be played.
 */
function withWaitingVoices(messages: ChatMessage[], listed: readonly ChatMessage[]): ChatMessage[] {
  const waiting = listed.filter(({ id }) => isKnownOutboxVoice(id))
  const isListed = ({ id }: ChatMessage) => waiting.some((message) => message.id === id)
  const others = messages.filter(
    (message) => !message.offlineQueued || (isKnownOutboxVoice(message.id) && !isListed(message)),
  )
  return waiting.length || others.length < messages.length ? [...others, ...waiting] : messages
}
