import { useState } from 'react'
import { toast } from 'sonner'
import type { ComposedMessage, Conversation } from '@/chat/engine/Conversation'
import type { ChatMessage } from '@/chat/engine/types'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { sendToTask, type QueuedTurn, type TaskRequirement } from '../sending/sendToTask'
import { uploadOnce } from './uploadOnce'

interface ThreadConversationOptions {
  /** The chat session of its messages. */
  sessionId: string
  messages: readonly ChatMessage[]
  work: Conversation['work']
  /** Gives it what the user has said, as it stands at this moment. Fails with the reason. */
  submit: (requirement: TaskRequirement, options: { isQueued: boolean }) => Promise<unknown>
  /** Where a message waits for the end of the round; nothing while it need not. */
  queueNow?: () => ((turn: QueuedTurn) => void) | undefined
  /** How a message looks on its way. None for one that shows in another place. */
  onItsWay: (requirement: TaskRequirement) => Partial<ChatMessage> | undefined
}

let sent = 0

/** What is on its way stands there until the server's copy does. */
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

/** Work that goes on in rounds as somebody to talk to. */
export function useThreadConversation(options: ThreadConversationOptions): {
  conversation: Conversation
  sendRequirement: (requirement: TaskRequirement) => Promise<void>
} {
  const { sessionId, messages, work, submit, queueNow, onItsWay } = options
  const { isUploading, isCompressing, ...uploads } = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [sending, setSending] = useState<readonly ChatMessage[]>([])
  const [turns, setTurns] = useState(0)
  const [refused] = useState(() => new Map<string, Promise<TaskRequirement>>())

  const submitShown = async (requirement: TaskRequirement, isQueued = false) => {
    // Whoever has spoken, or sent only what is stored, sees that in its own place.
    const hasWords = !requirement.voice && (requirement.content.trim() || requirement.attachments.length)
    const look = hasWords ? onItsWay(requirement) : undefined
    const bubble = look && sendingBubble(requirement, look)
    if (bubble) setSending((bubbles) => [...bubbles, bubble])
    try {
      await submit(requirement, { isQueued })
    } finally {
      if (bubble) setSending((bubbles) => bubbles.filter((each) => each !== bubble))
    }
  }
  const submitAndTell = async (requirement: TaskRequirement) => {
    try {
      await submitShown(requirement)
    } catch (failure) {
      toast.error(messageOf(failure, '发送失败，请重试'))
      throw failure
    }
  }
  const send = async (message: ComposedMessage, recording?: VoiceRecordingResult) => {
    setTurns((count) => count + 1)
    const queue = queueNow?.()
    const host = {
      sessionId,
      uploads: kept,
      refused,
      queue,
      submit: queue ? async (requirement: TaskRequirement) => submitShown(requirement, true) : submitAndTell,
    }
    return sendToTask(host, message, recording)
  }
  const conversation: Conversation = {
    key: sessionId,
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
    work,
  }
  return { conversation, sendRequirement: submitAndTell }
}
