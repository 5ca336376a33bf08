import { useState } from 'react'
import { toast } from 'sonner'
import { createStore, useStore } from 'zustand'
import type { Conversation } from '@/chat/engine/Conversation'
import type { ChatMessage } from '@/chat/engine/types'
import { messageOf } from '@/core/text/messageOf'
import { AiApi } from '@/services/AiApi'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { sendRecordingToTask } from '../sending/sendRecordingToTask'
import { sendToTask, type QueuedTurn, type TaskRequirement } from '../sending/sendToTask'
import { hasBegunWork } from './hasBegunWork'
import type { ThreadFeed } from './ThreadFeed'
import type { TurnQueue } from './TurnQueue'

interface ThreadConversationOptions<Thread> {
  feed: ThreadFeed<Thread>
  /** The chat session that contains the thread's messages. */
  sessionId: string
  messages: readonly ChatMessage[]
  work: Conversation['work']
  /**
   * Sends the user's message. While a round is running, the message is queued or passed to that round. Rejects with the
   * reason if the message can't be sent.
   */
  submit: (requirement: TaskRequirement) => Promise<unknown>
  /** The queue for recordings, and for messages that wait for the end of a round. */
  turns: TurnQueue<QueuedTurn>
  /** Whether a message sent now has to wait for the end of a round. */
  isQueueing?: () => boolean
  /**
   * Extra fields for the message while it is being sent. Undefined if the conversation must not show the message,
   * because it is queued or is a login code.
   */
  fieldsWhileSending: (requirement: TaskRequirement) => Partial<ChatMessage> | undefined
}

/**
 * Messages that are being sent, by conversation. A page that is opened in the meantime reads them here and shows them,
 * too.
 */
const unanswered = createStore<Readonly<Partial<Record<string, readonly ChatMessage[]>>>>(() => ({}))
const changeUnanswered = (sessionId: string, change: (messages: readonly ChatMessage[]) => readonly ChatMessage[]) =>
  unanswered.setState((all) => ({ [sessionId]: change(all[sessionId] ?? []) }))

let sent = 0

/** Represents a message that is being sent, until the server's copy is loaded. */
function sendingBubble({ content, attachments }: TaskRequirement, look: Partial<ChatMessage>): ChatMessage {
  const timestamp = new Date().toISOString()
  sent += 1
  return {
    id: `task-sending-${Date.now()}-${sent}`,
    role: 'user',
    type: 'text',
    content: content.trim() || `已发送 ${attachments.length} 个参考素材`,
    timestamp,
    createdAt: timestamp,
    sending: true,
    ...look,
  }
}

/** Connects the thread of a task or a project with the chat view. */
export function useThreadConversation<Thread>(options: ThreadConversationOptions<Thread>) {
  const { feed, sessionId, messages, work, submit, turns, fieldsWhileSending } = options
  const isInitializing = useStore(feed.store, (state) => !state.messages && !state.lacksMessages)
  const { isUploading, isCompressing, ...uploads } = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [sending, setSending] = useState<readonly ChatMessage[]>([])
  const others = useStore(unanswered, (all) => all[sessionId]) ?? []
  const [turnCount, setTurnCount] = useState(0)
  const [refused] = useState(() => new Map<string, Promise<TaskRequirement>>())

  const submitShown = async (requirement: TaskRequirement) => {
    const hasContent = requirement.content.trim() || requirement.attachments.length
    const look = hasContent ? fieldsWhileSending(requirement) : undefined
    const bubble = look && sendingBubble(requirement, look)
    if (bubble) {
      setSending((bubbles) => [...bubbles, bubble])
      changeUnanswered(sessionId, (bubbles) => [...bubbles, bubble])
    }
    const takeAway = () => setSending((bubbles) => bubbles.filter((each) => each !== bubble))
    try {
      await submit(requirement)
    } catch (failure) {
      takeAway()
      throw failure
    } finally {
      changeUnanswered(sessionId, (bubbles) => bubbles.filter((each) => each !== bubble))
    }
    void feed.whenComplete().then(takeAway)
  }
  const submitAndTell = async (requirement: TaskRequirement) => {
    try {
      await submitShown(requirement)
    } catch (failure) {
      toast.error(messageOf(failure, '发送失败，请重试'))
      throw failure
    }
  }
  const begin = () => {
    setTurnCount((count) => count + 1)
    const isQueueing = options.isQueueing?.() ?? false
    return { sessionId, uploads: kept, refused, isQueueing, queue: turns.add, submit: submitAndTell }
  }
  const beingSent = [...new Set([...sending, ...others])]
  const conversation: Conversation = {
    key: sessionId,
    messages: beingSent.length ? [...messages, ...beingSent] : messages,
    isInitializing,
    turnSignal: turnCount,
    storesQuotes: true,
    async takeBack(messageIds) {
      if (!messageIds.length) return true
      await feed.refresh()
      const { id = '', timestamp } = feed.store.getState().messages?.find(({ id }) => id === messageIds.at(-1)) ?? {}
      // If only the response was lost, the assistant may already work on the message, so the message must stay.
      // `0`: rounds older than the message don't count, because the app stored the message before it requested a round.
      if (timestamp && (await hasBegunWork(sessionId, { id, timestamp }, 0).catch(() => false))) return false
      await Promise.all(messageIds.map((id) => AiApi.deleteMessage(id).catch(() => undefined)))
      void feed.refresh()
      return true
    },
    takesAttachments: true,
    takesDriveItems: true,
    canQuote: true,
    isUploading,
    isCompressing,
    send: async (message) => sendToTask(begin(), message),
    sendVoice: async (recording, message) => sendRecordingToTask(begin(), message, recording),
    uploadVoice: uploads.uploadVoiceRecording,
    work,
  }
  return { conversation, sendRequirement: submitAndTell, uploads: kept }
}
