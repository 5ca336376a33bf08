import { useState } from 'react'
import { toast } from 'sonner'
import { messageOf } from '@/core/text/messageOf'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import type { ProjectTurn } from '@/services/projectTurns'
import { pendingMessageStorage, type PendingMessage } from '../../thread/pendingMessages'
import { TurnQueue } from '../../thread/TurnQueue'
import { useTurnSender } from '../../thread/useTurnSender'
import { isTurnActive, pickCurrentTurn } from '../turnTexts'
import type { ProjectFeed } from './ProjectFeed'

/** The message queue of a project's conversation. The next message is sent even if the current turn was cancelled. */
export const projectTurns = (conversationId: string) =>
  new TurnQueue(pendingMessageStorage(conversationId), ['done', 'failed', 'canceled'])

export type ProjectTurns = ReturnType<typeof projectTurns>

/** The messages written during a project's turn. When a turn has ended, the open page sends the next message. */
export function useProjectTurns(feed: ProjectFeed, latest: ProjectTurn | null): ProjectTurns {
  const [turns] = useState(() => projectTurns(feed.id))
  const untilReturn = () => (feed.isGone ? undefined : '回到这里可立即发送')
  useTurnSender(turns, { deliver: deliverTo(feed), latest, untilReturn })
  return turns
}

/**
 * Sends a queued message as the next turn. While a turn is running that another device started, the message stays
 * queued.
 */
export const deliverTo =
  (feed: ProjectFeed) =>
  async ({ id: clientId, content: prompt, attachments, skipUserMessage }: PendingMessage) => {
    const { turns } = await ProjectConversationApi.detail(feed.id)
    const isFree = !isTurnActive(pickCurrentTurn(turns)?.status)
    if (!isFree) await feed.refresh()
    else if (prompt.trim() || attachments.length) await feed.say({ prompt, attachments, skipUserMessage, clientId })
    return isFree
  }

/** Sends a queued message to the running turn. If no turn is running, the message starts one. */
export async function steerNow(turns: ProjectTurns, feed: ProjectFeed, id: string): Promise<void> {
  if (turns.store.getState().items.find((item) => item.id === id)?.attachments.length) {
    toast.error('带附件的消息暂不支持立即插入，将在本轮结束后自动发送')
    return
  }
  try {
    await turns.take(id, async ({ content, skipUserMessage }) => {
      const delivery = await ProjectConversationApi.steer(feed.id, { content, clientId: id, skipUserMessage })
      toast.success(delivery === 'steered' ? '已提交追加消息' : '已提交新一轮')
    })
  } catch (failure) {
    toast.error(messageOf(failure, '立即发送失败'))
  }
  await feed.refresh()
}
