import { toast } from 'sonner'
import type { Conversation } from '@/chat/engine/Conversation'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import type { ChatMessage } from '@/chat/engine/types'
import { generateUuid } from '@/core/storage/generateUuid'
import type { TaskRequirement } from '../../sending/sendToTask'
import { turnQueueOf } from '../../thread/turnQueueOf'
import { useThreadConversation } from '../../thread/useThreadConversation'
import { useTurnSender } from '../../thread/useTurnSender'
import { isTurnActive, pickCurrentTurn } from '../turnTexts'
import { projectSession, type ProjectFeed } from './ProjectFeed'
import type { ProjectTurns } from './useProjectTurns'

interface ProjectConversationOptions {
  feed: ProjectFeed
  turns: ProjectTurns
  messages: readonly ChatMessage[]
  /** Stops the running turn. */
  work: Conversation['work']
}

/** Connects a project's conversation with the chat view. Messages written during a turn are queued until it ends. */
export function useProjectConversation({ feed, turns, messages, work }: ProjectConversationOptions) {
  const sessionId = projectSession(feed.id)
  /** The queue for recordings, which can't be stored on the device. Queued text is in `turns`. */
  const unsent = turnQueueOf(chatScopeKey({ sessionId }))
  const isWorking = () => isTurnActive(pickCurrentTurn(feed.store.getState().thread?.turns)?.status)
  const submit = async ({ content, attachments, skipUserMessage }: TaskRequirement) => {
    if (isWorking()) {
      const id = `pending-${generateUuid()}`
      turns.add({ id, content, attachments, ...(skipUserMessage && { skipUserMessage }) })
      toast.success('已加入待发送：本轮结束后自动发出')
    } else if (await feed.say({ prompt: content, attachments, skipUserMessage }))
      toast.success('已排队：当前轮结束后自动开始')
  }
  useTurnSender(unsent, { deliver: async (turn) => submit(await turn.prepare()) })
  const { conversation } = useThreadConversation({
    feed,
    sessionId,
    messages,
    work,
    submit,
    turns: unsent,
    fieldsWhileSending: () => (isWorking() ? undefined : {}),
  })
  return { conversation, unsent }
}
