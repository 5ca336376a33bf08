import { useEffect, useEffectEvent } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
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
  /** Nobody is answering, and the conversation is there. */
  isIdle: boolean
  /** True when it has arrived; `onArrived` is called as soon as the server has it. */
  send: (voice: OutboxVoice, onArrived: () => Promise<void>) => Promise<boolean>
}

/** The conversations whose queue is on its way. No two surfaces may send the same recording. */
const replaying = new Set<string>()

const isOnline = (): boolean => networkStatusMonitor.get().state === 'online'

/** Shows the recordings that wait, and sends them one after the other as soon as there is a link and nobody speaks. */
export function useVoiceOutboxReplay({ chat, sessionKey, isIdle, send }: OutboxReplayOptions): void {
  const showWaiting = async () => {
    const waiting = (await listOutboxVoices(sessionKey)).map(outboxVoiceMessage)
    chat.setMessages((messages) => withWaitingVoices(messages, waiting))
  }

  const sendWaiting = async () => {
    for (const entry of await listOutboxVoices(sessionKey)) {
      const id = entry.localMessageId
      // Deleted meanwhile, or its user has signed out.
      if (!(await isInVoiceOutbox(id))) continue
      chat.setMessages((messages) => messages.filter((message) => message.id !== id))
      if (await send(entry, () => removeOutboxVoice(id))) continue
      appLogger.warn('[ChatVoiceOutbox] 离线语音重放未成功，保留队列', { id })
      break
    }
    // Another tab may have sent some of them.
    await showWaiting()
  }

  const replay = useEffectEvent(async () => {
    if (replaying.has(sessionKey)) return
    try {
      await showWaiting()
      if (!isOnline() || replaying.has(sessionKey)) return
      replaying.add(sessionKey)
      await runExclusive(`voice-outbox:${sessionKey}`, sendWaiting).finally(() => replaying.delete(sessionKey))
    } catch (failure) {
      appLogger.error('[ChatVoiceOutbox] 离线语音重放异常', { error: String(failure) })
    }
  })

  useEffect(() => {
    if (!isIdle) return undefined
    void replay()
    let wasOnline = isOnline()
    return networkStatusMonitor.subscribe(({ state }) => {
      // It also tells of every request that went well: a recording that the server refuses must not go up each time.
      if (state === 'online' && !wasOnline) void replay()
      wasOnline = state === 'online'
    })
  }, [isIdle, sessionKey])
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
