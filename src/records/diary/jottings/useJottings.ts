import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import type { Conversation } from '@/chat/engine/Conversation'
import type { ChatMessage } from '@/chat/engine/types'
import { useVoiceOutboxReplay } from '@/chat/engine/voiceMessages/useVoiceOutboxReplay'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { JottingPlace } from './list/jotting'
import { NotesManager } from './list/NotesManager'
import { deleteJotting } from './sending/deleteJotting'
import type { JottingHost } from './sending/JottingHost'
import { sendText, sendUnsentTexts } from './sending/sendText'
import { sendVoice, voiceQueueKey } from './sending/sendVoice'

interface JottingsOptions extends JottingPlace {
  /** Where the field keeps its draft. */
  draftKey: string
  /** Follows what other devices write. */
  syncs?: boolean
  onNoteSaved?: (jotting: { id: string }) => void
}

/** A list of jottings with the place to write them, as the chat's frame takes it. */
export function useJottings({ goalId, date, draftKey, syncs = false, onNoteSaved }: JottingsOptions) {
  const [manager] = useState(() => new NotesManager(goalId))
  const { messages, isFetching, hasMore, isLoadingMore } = useStore(manager.store)
  const uploads = useMediaUpload()
  const [turnSignal, setTurnSignal] = useState(0)
  const place = { goalId, date }
  const host: JottingHost = { list: manager, draftKey, reportSaved: (jotting) => onNoteSaved?.(jotting) }

  const { visible } = usePageActivity()
  const open = useEffectEvent(() => {
    void manager.open()
    void sendUnsentTexts(host, place)
  })
  useEffect(() => {
    if (visible) open()
  }, [visible])
  usePolling({ enabled: syncs && !isFetching, onPoll: manager.syncNotes })

  useVoiceOutboxReplay({
    chat: { setMessages: manager.changeMessages as (change: ChangeMessages) => void },
    sessionKey: voiceQueueKey(place),
    isIdle: visible && !isFetching,
    send: (voice, onArrived) =>
      sendVoice(host, voice, { ...place, upload: uploads.uploadVoiceRecording, clientId: voice.clientId, onArrived }),
  })

  const conversation: Conversation = {
    key: goalId ?? date ?? 'jottings',
    messages: messages.some(({ privacyLocked }) => privacyLocked)
      ? messages.filter(({ privacyLocked }) => !privacyLocked)
      : messages,
    isInitializing: isFetching,
    hasMore,
    isLoadingMore,
    loadMore: () => void manager.loadMoreMessages(),
    turnSignal,
    send: async ({ text, onShown }) => {
      setTurnSignal((signal) => signal + 1)
      const sending = sendText(host, text.trimEnd(), place)
      onShown?.()
      await sending
    },
    sendVoice: async (recording) => {
      setTurnSignal((signal) => signal + 1)
      await sendVoice(host, recording, { ...place, upload: uploads.uploadVoiceRecording })
    },
    uploadVoice: uploads.uploadVoiceRecording,
    editMessage: manager.handleEditMessage,
    deleteMessage: (id) => deleteJotting(manager, id),
  }
  return { manager, conversation }
}

type ChangeMessages = ChatMessage[] | ((messages: ChatMessage[]) => ChatMessage[])
