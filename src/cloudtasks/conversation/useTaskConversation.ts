import { useRef, useState } from 'react'
import { toast } from 'sonner'
import type { ComposedMessage, Conversation, Undelivered } from '@/chat/engine/Conversation'
import type { ChatMessage } from '@/chat/engine/types'
import { isRefusal } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'
import type { RemoteJobThread } from '@/services/RemoteJobsApi'
import type { QueuedTurn } from '../sending/sendToTask'
import { spokenReply } from '../sending/spokenReply'
import type { TurnQueue } from '../thread/TurnQueue'
import { useThreadConversation } from '../thread/useThreadConversation'
import { assertTaskAccepts, submitRequirement } from './submitRequirement'
import { taskSession, type TaskFeed } from './TaskFeed'
import { describeTaskState } from './taskState'

interface TaskConversationOptions {
  jobId: string
  feed: TaskFeed
  turns: TurnQueue<QueuedTurn>
  thread: RemoteJobThread
  messages: readonly ChatMessage[]
  /** Stops the running round. */
  stop: () => void
  isStopping: boolean
}

/** Connects a task with the chat view. Messages written during a round are queued until it ends. */
export function useTaskConversation(options: TaskConversationOptions) {
  const { jobId, feed, turns, thread, messages, stop, isStopping } = options
  /** Reads the latest state from the store, which may be newer than the rendered one. */
  const readState = () => {
    const current = feed.store.getState().thread
    return {
      isQueueing: current !== undefined && describeTaskState(current).isQueueing,
      status: current?.latest.status,
    }
  }
  const { conversation, sendRequirement, uploads } = useThreadConversation({
    feed,
    sessionId: taskSession(thread.root.id),
    messages,
    work: describeTaskState(thread).isRunnable ? { stop, isStopping } : null,
    submit: async (requirement) => submitRequirement(feed, jobId, requirement),
    turns,
    isQueueing: () => readState().isQueueing,
    fieldsWhileSending() {
      const { status, isQueueing } = readState()
      if (status?.startsWith('waiting_')) return undefined
      return isQueueing ? { jobSteering: { status: 'pending' } } : {}
    },
  })

  const deliver = async (turn: QueuedTurn) => {
    assertTaskAccepts(feed, turn)
    const requirement = await turn.prepare()
    try {
      await submitRequirement(feed, jobId, requirement, turn)
    } catch (failure) {
      if (!turn.isReply || !isRefusal(failure)) throw failure
      // The recording contained a wrong login code. The website would refuse it again, so it doesn't stay in the queue.
      toast.error(messageOf(failure, '提交失败，请重试'))
    }
  }
  const answering = useRef<Promise<Undelivered>>(undefined)
  const [isAnswering, setIsAnswering] = useState(false)
  /** A website accepts a login code only once, so a second press on the send button gets the result of the first. */
  const answerOnce = async (answer: () => Promise<Undelivered>) => {
    setIsAnswering(true)
    answering.current ??= answer().finally(() => {
      answering.current = undefined
      setIsAnswering(false)
    })
    return answering.current
  }
  /**
   * Answers the task's login request. The answer is no chat message, and has no attachments. While the task waits for
   * answers to its questions, `submitRequirement` refuses the text.
   */
  const answer = async ({ text, onShown }: ComposedMessage): Promise<Undelivered> => {
    try {
      await sendRequirement({ content: text, attachments: [], skipUserMessage: true })
    } catch {
      return { isTextLost: true, isFailureShown: true }
    }
    onShown?.([])
    return {}
  }
  return {
    sendRequirement,
    /** Sends a queued message or recording to the task. */
    deliver,
    isAnswering,
    conversation: {
      ...conversation,
      send: async (message) =>
        readState().status?.startsWith('waiting_')
          ? answerOnce(async () => answer(message))
          : conversation.send(message),
      async sendVoice(recording, message) {
        if (readState().status !== 'waiting_input') return conversation.sendVoice?.(recording, message)
        turns.add(spokenReply(recording, uploads))
      },
    } satisfies Conversation,
  }
}
