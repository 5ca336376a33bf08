import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { useStore } from 'zustand'
import type { Conversation } from '@/chat/engine/Conversation'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { JottingsApi } from '@/services/JottingsApi'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { LoadFailed } from '@/ui/page/LoadFailed'
import type { JottingPlace } from './list/jotting'
import { NotesManager } from './list/NotesManager'
import { deleteJotting } from './sending/deleteJotting'
import type { JottingHost, SavedJotting } from './sending/JottingHost'
import { sendAttachments } from './sending/sendAttachments'
import { sendText, sendUnsentTexts } from './sending/sendText'
import { sendVoice } from './sending/sendVoice'
import { useWaitingUploads } from './sending/useWaitingUploads'
import { usePrivacyChanges } from './usePrivacyChanges'

/**
 * All lists of jottings that are open. If a list is closed while it is sending a jotting, lists that are opened later
 * show the progress too.
 */
const openLists = new Set<NotesManager>()

interface JottingsOptions extends JottingPlace {
  /** The key under which the composer keeps its draft. */
  draftKey: string
  /** Polls for jottings from other devices. */
  syncs?: boolean
  onNoteSaved?: (jotting: SavedJotting) => void
}

/** A list of jottings and the actions of its composer, as a `Conversation` for `ChatView`. */
export function useJottings({ goalId, date, draftKey, syncs = false, onNoteSaved }: JottingsOptions) {
  const [manager] = useState(() => new NotesManager(goalId))
  const state = useStore(manager.store)
  const { isFetching, hasMore, isLoadingMore, hasMissedOlder, hasFailed } = state
  const messages = useMemo(() => manager.shown(state), [manager, state])
  const media = useMediaUpload()
  const [uploads] = useState(() => ({ ...media, ...uploadOnce(media) }))
  // `date` changes at midnight, when today's page becomes the page of a past day. The key must not change with it:
  // otherwise the composer would be remounted while the user is writing.
  const [key] = useState(goalId ?? date ?? 'jottings')
  const [turnSignal, setTurnSignal] = useState(0)
  const place = { goalId, date }
  useEffect(() => {
    openLists.add(manager)
    return () => void openLists.delete(manager)
  }, [manager])
  const listsWith = (id: string) => [manager, ...[...openLists].filter((list) => list !== manager && list.find(id))]
  const host: JottingHost = {
    list: {
      find: manager.find,
      updateMessage: (id, patch) => listsWith(id).forEach((list) => list.updateMessage(id, patch)),
      removeMessage: (id) => listsWith(id).forEach((list) => list.removeMessage(id)),
      showMessage: (jotting, replacedId) =>
        listsWith(replacedId ?? jotting.id).forEach((list) =>
          // Adds the date, which the response may lack. Otherwise the jotting would move to the day on which it was
          // written.
          list.showMessage(date ? { date, ...jotting } : jotting, replacedId),
        ),
    },
    draftKey,
    reportSaved: (jotting) => onNoteSaved?.(jotting),
  }

  const { visible } = usePageActivity()
  const open = useEffectEvent(() => {
    void manager.open()
    void sendUnsentTexts(host, place)
  })
  useEffect(() => {
    if (visible) open()
  }, [visible])
  useWaitingUploads(manager, place, visible && !isFetching)
  usePrivacyChanges(manager)
  usePolling({ enabled: syncs && !isFetching, onPoll: manager.syncNotes })

  const conversation: Conversation = {
    key,
    messages,
    isInitializing: isFetching,
    hasMore,
    isLoadingMore,
    hasMissedOlder: hasMore && hasMissedOlder,
    loadMore: () => void manager.loadMoreMessages(),
    turnSignal,
    takesAttachments: true,
    send: async (message) => {
      setTurnSignal((signal) => signal + 1)
      if (message.images?.length || message.files?.length) return sendAttachments(host, message, { ...place, uploads })
      const sending = sendText(host, message.text.trimEnd(), place)
      message.onShown?.()
      await sending
    },
    sendVoice: async (recording, message) => {
      setTurnSignal((signal) => signal + 1)
      // The attachments were in the composer before the recording, so they are sent first.
      const isAlone = !message.images?.length && !message.files?.length
      const lost = isAlone ? undefined : await sendAttachments(host, message, { ...place, uploads })
      await sendVoice(host, recording, { ...place, uploads })
      return lost
    },
    uploadVoice: uploads.uploadVoiceRecording,
    editMessage: async (id, content) => {
      if (!isClientOnlyMessageId(id) || manager.find(id)?.type !== 'text') {
        await JottingsApi.updateContent(id, content)
        return host.list.updateMessage(id, { content })
      }
      // This text never reached the server, so the edited text is sent as a new jotting.
      await deleteJotting(manager, id)
      void sendText(host, content, place)
    },
    deleteMessage: async (id) => {
      await deleteJotting(manager, id)
      // A goal in the detail pane may list the same jotting.
      host.list.removeMessage(id)
    },
  }
  /** Shown instead of the empty state: after a failed request, the list may not really be empty. */
  const failure = hasFailed && <LoadFailed onRetry={() => void manager.open()} />
  return { manager, conversation, failure }
}
