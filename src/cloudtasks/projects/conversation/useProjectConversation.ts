import { toast } from 'sonner'
import type { Conversation } from '@/chat/engine/Conversation'
import type { ChatMessage } from '@/chat/engine/types'
import { useThreadConversation } from '../../thread/useThreadConversation'
import { projectSession, type ProjectFeed } from './ProjectFeed'
import type { ProjectQueue } from './ProjectQueue'

interface ProjectConversationOptions {
  feed: ProjectFeed
  queue: ProjectQueue
  messages: readonly ChatMessage[]
  /** Stops the running turn. */
  work: Conversation['work']
}

/** A conversation of a project as somebody to talk to. What is said during a turn waits for its end. */
export const useProjectConversation = ({ feed, queue, messages, work }: ProjectConversationOptions): Conversation =>
  useThreadConversation({
    sessionId: projectSession(feed.id),
    messages,
    work,
    async submit({ content, attachments, skipUserMessage }) {
      if (queue.isTurnActive) queue.add({ content, attachments, ...(skipUserMessage && { skipUserMessage }) })
      else if (await feed.say({ prompt: content, attachments, skipUserMessage }))
        toast.success('已排队：当前轮结束后自动开始')
    },
    onItsWay: () => (queue.isTurnActive ? undefined : {}),
  }).conversation
