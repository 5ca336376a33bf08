import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import type { ChatSendOptions } from '@/chat/engine/useChatController'
import {
  enqueueOfflineVoice,
  isInVoiceOutbox,
  listOutboxVoices,
  removeOutboxVoice,
  type OutboxVoice,
} from '@/chat/engine/voiceMessages/voiceOutbox'
import { isRefusal } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { GroupMessage } from '@/services/GroupsApi'

type Unsent = NonNullable<GroupMessage['unsent']>

/**
 * Voice messages on their way into one group. They wait on the device, so that they outlive a lost link and the end of
 * the app, and stand in the list until they have arrived.
 */
export function useGroupVoices(
  outboxKey: string,
  author: GroupMessage['author'],
  deliver: (voice: OutboxVoice) => Promise<unknown>,
) {
  const [messages, setMessages] = useState<readonly GroupMessage[]>([])

  const show = async (unsent: Unsent) => {
    const waiting = await listOutboxVoices(outboxKey)
    setMessages(waiting.map((voice) => showWaiting(voice, author, unsent)))
    return waiting
  }
  const sendWaiting = async (): Promise<void> => {
    const isOnline = () => networkStatusMonitor.get().state === 'online'
    await show(isOnline() ? 'sending' : 'waiting')
    // An earlier visit to this room, or another window, may still be sending.
    await runExclusive(`voice-outbox:${outboxKey}`, async () => {
      try {
        for (const voice of await show(isOnline() ? 'sending' : 'waiting')) {
          if (!isOnline()) return
          const id = voice.localMessageId
          // Deleted meanwhile, or its user has signed out.
          if (!(await isInVoiceOutbox(id))) continue
          await deliver(voice)
          await removeOutboxVoice(id)
          await show('sending')
        }
      } catch (failure) {
        appLogger.warn('[Groups] 语音发送失败', { error: failureText(failure) })
        if (isRefusal(failure) && isOnline()) toast.error(messageOf(failure, '语音发送失败'))
        await show(isOnline() ? 'failed' : 'waiting')
      }
    })
  }

  const replay = useEffectEvent(() => void sendWaiting())
  useEffect(() => {
    queueMicrotask(() => replay())
    return whenServerReturns(() => replay())
  }, [outboxKey])

  return {
    messages,
    sendWaiting,
    /** The recording as it is kept; nothing where the device has no room for it. */
    keep: async (recording: VoiceRecordingResult, question?: ChatSendOptions): Promise<OutboxVoice | null> => {
      const voice = await enqueueOfflineVoice(recording, { sessionId: outboxKey, question })
      if (voice) setMessages((others) => [...others, showWaiting(voice, author, 'sending')])
      return voice
    },
    remove: async (id: string): Promise<void> => {
      await removeOutboxVoice(id)
      setMessages((others) => others.filter((message) => message.id !== id))
    },
  }
}

const showWaiting = (
  { localMessageId, createdAt, url, duration }: OutboxVoice,
  author: GroupMessage['author'],
  unsent: Unsent,
): GroupMessage => ({
  id: localMessageId,
  role: 'user',
  type: 'voice',
  createdAt: new Date(createdAt).toISOString(),
  author,
  audio: { id: '', url, duration },
  unsent,
})
