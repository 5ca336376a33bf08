import { useEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import type { ChatSendOptions } from '@/chat/engine/useChatController'
import { enqueueOfflineVoice, removeOutboxVoice, type OutboxVoice } from '@/chat/engine/voiceMessages/voiceOutbox'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { GroupMessage } from '@/services/GroupsApi'
import { groupVoices, sendGroupVoices, showGroupVoices, type WaitingVoices } from './groupVoices'

/** The voice messages that wait to be sent to one group. They are shown in its list until they have arrived. */
export function useGroupVoices(groupId: string, { id, name, avatar }: NonNullable<GroupMessage['author']>) {
  const waiting = useStore(groupVoices, (groups) => groups[groupId])
  const messages = useMemo(
    () => waiting?.voices.map((voice) => showWaiting(voice, { id, name, avatar }, waiting.unsent)) ?? [],
    [waiting, id, name, avatar],
  )
  useEffect(() => void sendGroupVoices(groupId), [groupId])
  return {
    messages,
    sendWaiting: () => sendGroupVoices(groupId),
    /** Returns false if the device has no space left. */
    keep: async (recording: VoiceRecordingResult, question?: ChatSendOptions): Promise<boolean> => {
      const voice = await enqueueOfflineVoice(recording, { sessionId: chatScopeKey({ groupId }), question })
      if (voice) await showGroupVoices(groupId)
      return voice !== null
    },
    remove: async (voiceId: string): Promise<void> => {
      await removeOutboxVoice(voiceId)
      await showGroupVoices(groupId, groupVoices.getState()[groupId]?.unsent)
    },
  }
}

const showWaiting = (
  { localMessageId, createdAt, url, duration }: OutboxVoice,
  author: GroupMessage['author'],
  unsent: WaitingVoices['unsent'],
): GroupMessage => ({
  id: localMessageId,
  role: 'user',
  type: 'voice',
  createdAt: new Date(createdAt).toISOString(),
  author,
  audio: { id: '', url, duration },
  unsent,
})
