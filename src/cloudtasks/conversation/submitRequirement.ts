import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import type { TaskRequirement } from '../sending/sendToTask'
import { deliverOnce } from '../thread/deliverOnce'
import type { TaskFeed } from './TaskFeed'

/** Fails with the reason while the task takes nothing of the kind: an answer to its login, or a new requirement. */
export function checkTaken(feed: TaskFeed, { isReply }: { isReply?: boolean }): void {
  const { latest, pendingLogin } = feed.store.getState().thread ?? {}
  if (latest?.status === 'waiting_question') throw new Error('请先回答上方的问题，确认后任务继续执行')
  if (latest?.status !== 'waiting_input') return
  // A request to the task is no code for the site.
  if (!isReply) throw new Error('请先完成任务中的登录请求')
  if (!pendingLogin) throw new Error('当前没有待处理的登录请求，请稍后刷新重试')
}

/**
 * Gives the task what the user has said, as it stands at this moment: a login that waits gets it as its answer, else it
 * steers the round that runs or begins the next.
 */
export async function submitRequirement(
  feed: TaskFeed,
  jobId: string,
  { content, attachments, skipUserMessage, sourceMessageId }: TaskRequirement,
  turn: { id?: string; isReply?: boolean } = { isReply: true },
): Promise<void> {
  checkTaken(feed, turn)
  const { latest, pendingLogin } = feed.store.getState().thread ?? {}
  if (latest?.status === 'waiting_input' && pendingLogin) {
    if (!content.trim()) return
    await RemoteJobsApi.loginReply(latest.id, pendingLogin.requestId, content.trim())
  } else {
    const message = { content: content.trim(), attachments, skipUserMessage, sourceMessageId, clientId: turn.id }
    await deliverOnce(feed, message, (hasArrived) => RemoteJobsApi.sendMessage(jobId, message, hasArrived))
  }
  // It has arrived, whether or not this can be read: sent once more it would stand there twice.
  await feed.refresh()
}
