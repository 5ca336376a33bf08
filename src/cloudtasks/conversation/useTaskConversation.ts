import { useState } from 'react'
import { toast } from 'sonner'
import type { ComposedMessage, Conversation } from '@/chat/engine/Conversation'
import { sendToTask, type TaskRequirement } from '@/chat/engine/send/task/sendToTask'
import type { ChatMessage } from '@/chat/engine/types'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { RemoteJobThread } from '@/services/RemoteJobsApi'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { TurnQueue } from '../queue/TurnQueue'
import { uploadOnce } from '../thread/uploadOnce'
import { submitRequirement } from './submitRequirement'
import { taskSession, type TaskFeed } from './TaskFeed'
import { describeTaskState } from './taskState'

interface TaskConversationOptions {
  jobId: string
  feed: TaskFeed
  queue: TurnQueue
  thread: RemoteJobThread
  messages: readonly ChatMessage[]
  /** Stops the running round. */
  stop: () => void
  isStopping: boolean
}

let sent = 0

/** What is on its way stands there until the server's copy does. */
function sendingBubble({ content, attachments }: TaskRequirement, isSteering: boolean): ChatMessage {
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
    ...(isSteering && { jobSteering: { status: 'pending' } }),
  }
}

/** A task as somebody to talk to. While it works, what is said waits for the end of its round. */
export function useTaskConversation(options: TaskConversationOptions): {
  conversation: Conversation
  sendRequirement: (requirement: TaskRequirement) => Promise<void>
} {
  const { jobId, feed, queue, thread, messages, stop, isStopping } = options
  const { isUploading, isCompressing, ...uploads } = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [sending, setSending] = useState<readonly ChatMessage[]>([])
  const [turns, setTurns] = useState(0)
  const [refused] = useState(() => new Map<string, Promise<TaskRequirement>>())

  const submit = async (requirement: TaskRequirement, isQueued = false) => {
    const current = feed.store.getState().thread
    const { isQueueing = false } = current ? describeTaskState(current) : {}
    const isReply = current?.latest.status.startsWith('waiting_')
    // Whoever has spoken, or sent only what is stored, sees that in its own place.
    const isShown = !isReply && !requirement.voice && (requirement.content.trim() || requirement.attachments.length)
    const bubble = isShown ? sendingBubble(requirement, isQueueing) : undefined
    if (bubble) setSending((bubbles) => [...bubbles, bubble])
    try {
      await submitRequirement(feed, jobId, requirement, { isQueued })
    } finally {
      setSending((bubbles) => bubbles.filter((each) => each !== bubble))
    }
  }
  const submitAndTell = async (requirement: TaskRequirement) => {
    try {
      await submit(requirement)
    } catch (failure) {
      toast.error(messageOf(failure, '发送失败，请重试'))
      throw failure
    }
  }

  const send = async (message: ComposedMessage, recording?: VoiceRecordingResult) => {
    const current = feed.store.getState().thread
    setTurns((count) => count + 1)
    // An answer to what the task asks is no message of the conversation, and takes no files with it.
    if (current?.latest.status.startsWith('waiting_') && !recording) {
      const answer = { content: message.text, attachments: [], skipUserMessage: true }
      const isTaken = await submitAndTell(answer).then(
        () => true,
        () => false,
      )
      if (!isTaken) return { isTextLost: true, isTold: true }
      message.onShown?.([])
      return {}
    }
    const isQueueing = current !== undefined && describeTaskState(current).isQueueing
    const host = {
      sessionId: taskSession(thread.root.id),
      uploads: kept,
      refused,
      ...(isQueueing
        ? { queue: queue.enqueue, submit: (requirement: TaskRequirement) => submit(requirement, true) }
        : { submit: submitAndTell }),
    }
    return sendToTask(host, message, recording)
  }

  const { isRunnable } = describeTaskState(thread)
  const conversation: Conversation = {
    key: taskSession(thread.root.id),
    messages: sending.length ? [...messages, ...sending] : messages,
    isInitializing: false,
    turnSignal: turns,
    takesAttachments: true,
    takesDriveItems: true,
    canQuote: true,
    isUploading,
    isCompressing,
    send: (message) => send(message),
    sendVoice: (recording, message) => send(message, recording),
    uploadVoice: uploads.uploadVoiceRecording,
    work: isRunnable ? { stop, isStopping } : null,
  }
  return { conversation, sendRequirement: submitAndTell }
}
