import { useState } from 'react'
import { toast } from 'sonner'
import type { ComposedMessage, Conversation } from '@/chat/engine/Conversation'
import { sendToTask, type TaskRequirement } from '@/chat/engine/send/task/sendToTask'
import type { ChatMessage } from '@/chat/engine/types'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { uploadOnce } from '../../thread/uploadOnce'
import { projectSession, type ProjectFeed } from './ProjectFeed'
import type { ProjectQueue } from './ProjectQueue'

interface ProjectConversationOptions {
  id: string
  feed: ProjectFeed
  queue: ProjectQueue
  messages: readonly ChatMessage[]
  /** Stops the running turn. */
  work: Conversation['work']
}

function sendingBubble(content: string): ChatMessage {
  const timestamp = new Date().toISOString()
  const id = `project-sending-${Date.now()}`
  return { id, role: 'user', type: 'text', content, timestamp, createdAt: timestamp, sending: true }
}

/** A conversation of a project as somebody to talk to. What is said during a turn waits for its end. */
export function useProjectConversation({ id, feed, queue, messages, work }: ProjectConversationOptions): Conversation {
  const { isUploading, isCompressing, ...uploads } = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [sending, setSending] = useState<ChatMessage>()
  const [turns, setTurns] = useState(0)

  const submit = async ({ content, attachments, skipUserMessage }: TaskRequirement) => {
    if (queue.isTurnActive) {
      queue.add({ content, attachments, ...(skipUserMessage && { skipUserMessage }) })
      return
    }
    const prompt = content.trim()
    if (prompt && !skipUserMessage) setSending(sendingBubble(prompt))
    try {
      const { delivery } = await ProjectConversationApi.appendTurn(id, { prompt, attachments, skipUserMessage })
      if (delivery === 'queued') toast.success('已排队：当前轮结束后自动开始')
      await feed.refresh()
    } catch (failure) {
      toast.error(messageOf(failure, '发送失败，请重试'))
      throw failure
    } finally {
      setSending(undefined)
    }
  }
  const send = async (message: ComposedMessage, recording?: VoiceRecordingResult) => {
    setTurns((count) => count + 1)
    return sendToTask({ sessionId: projectSession(id), uploads: kept, submit }, message, recording)
  }
  return {
    key: projectSession(id),
    messages: sending ? [...messages, sending] : messages,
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
}
