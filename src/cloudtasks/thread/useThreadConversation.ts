import { useState } from 'react'
import { toast } from 'sonner'
import { createStore, useStore } from 'zustand'
import type { Conversation } from '@/chat/engine/Conversation'
import type { ChatMessage } from '@/chat/engine/types'
import { messageOf } from '@/core/text/messageOf'
import { AiApi } from '@/services/AiApi'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { sendToTask, type QueuedTurn, type TaskRequirement } from '../sending/sendToTask'
import { speakToTask } from '../sending/speakToTask'
import { hasBegunWork } from './hasBegunWork'
import type { ThreadFeed } from './ThreadFeed'
import type { WaitingTurns } from './WaitingTurns'

interface ThreadConversationOptions<Thread> {
  feed: ThreadFeed<Thread>
  /** The chat session of its messages. */
  sessionId: string
  messages: readonly ChatMessage[]
  work: Conversation['work']
  /** Gives it what the user has said, as it stands at this moment. Fails with the reason. */
  submit: (requirement: TaskRequirement) => Promise<unknown>
  /** Sends recordings, and messages that wait for the end of a round. */
  turns: WaitingTurns<QueuedTurn>
  /** A message sent now waits for the end of a round. */
  isQueueing?: () => boolean
  /** How a message looks on its way. None for one that shows in another place. */
  onItsWay: (requirement: TaskRequirement) => Partial<ChatMessage> | undefined
}

/** Messages that no answer has come for, by conversation: also a page that is opened meanwhile shows them. */
const unanswered = createStore<Readonly<Partial<Record<string, readonly ChatMessage[]>>>>(() => ({}))
const changeUnanswered = (sessionId: string, change: (messages: readonly ChatMessage[]) => readonly ChatMessage[]) =>
  unanswered.setState((all) => ({ [sessionId]: change(all[sessionId] ?? []) }))

let sent = 0

/** A message on its way, until the server's copy stands there. */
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

/** A task or a project's conversation for the chat view. */
export function useThreadConversation<Thread>(options: ThreadConversationOptions<Thread>) {
  const { feed, sessionId, messages, work, submit, turns, onItsWay } = options
  const isInitializing = useStore(feed.store, (state) => !state.messages && !state.lacksMessages)
  const { isUploading, isCompressing, ...uploads } = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [sending, setSending] = useState<readonly ChatMessage[]>([])
  const others = useStore(unanswered, (all) => all[sessionId]) ?? []
  const [turnCount, setTurnCount] = useState(0)
  const [refused] = useState(() => new Map<string, Promise<TaskRequirement>>())

  const submitShown = async (requirement: TaskRequirement) => {
    const hasContent = requirement.content.trim() || requirement.attachments.length
    const look = hasContent ? onItsWay(requirement) : undefined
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
    void feed.whenWhole().then(takeAway)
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
  const onTheirWay = [...new Set([...sending, ...others])]
  const conversation: Conversation = {
    key: sessionId,
    messages: onTheirWay.length ? [...messages, ...onTheirWay] : messages,
    isInitializing,
    turnSignal: turnCount,
    storesQuotes: true,
    async takeBack(messageIds) {
      if (!messageIds.length) return true
      await feed.refresh()
      const { id = '', timestamp } = feed.store.getState().messages?.find(({ id }) => id === messageIds.at(-1)) ?? {}
      // Only the answer may have been cut off. It was stored before the work was asked for: a round that had begun a
      // moment earlier is another one.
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
    sendVoice: async (recording, message) => speakToTask(begin(), message, recording),
    uploadVoice: uploads.uploadVoiceRecording,
    work,
  }
  return { conversation, sendRequirement: submitAndTell, uploads: kept }
}
