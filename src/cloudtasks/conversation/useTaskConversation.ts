import type { ChatMessage } from '@/chat/engine/types'
import type { RemoteJobThread } from '@/services/RemoteJobsApi'
import type { TurnQueue } from '../queue/TurnQueue'
import { useThreadConversation } from '../thread/useThreadConversation'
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

/** A task as somebody to talk to. While it works, what is said waits for the end of its round. */
export function useTaskConversation(options: TaskConversationOptions) {
  const { jobId, feed, queue, thread, messages, stop, isStopping } = options
  /** As the server told it last, which may be later than what is drawn. */
  const readState = () => {
    const current = feed.store.getState().thread
    return {
      isQueueing: current !== undefined && describeTaskState(current).isQueueing,
      isAsking: current?.latest.status.startsWith('waiting_') ?? false,
    }
  }
  const { conversation, sendRequirement } = useThreadConversation({
    sessionId: taskSession(thread.root.id),
    messages,
    work: describeTaskState(thread).isRunnable ? { stop, isStopping } : null,
    submit: async (requirement, how) => submitRequirement(feed, jobId, requirement, how),
    queueNow: () => (readState().isQueueing ? queue.enqueue : undefined),
    onItsWay() {
      const { isAsking, isQueueing } = readState()
      if (isAsking) return undefined
      return isQueueing ? { jobSteering: { status: 'pending' } } : {}
    },
  })
  return {
    sendRequirement,
    conversation: {
      ...conversation,
      async send(message) {
        if (!readState().isAsking) return conversation.send(message)
        // An answer to what the task asks is no message of the conversation, and takes no files with it.
        try {
          await sendRequirement({ content: message.text, attachments: [], skipUserMessage: true })
        } catch {
          return { isTextLost: true, isTold: true }
        }
        message.onShown?.([])
        return {}
      },
    } satisfies typeof conversation,
  }
}
