import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import type { TaskRequirement } from '../sending/sendToTask'
import { sendToThreadOnce } from '../thread/sendToThreadOnce'
import type { TaskFeed } from './TaskFeed'

/**
 * Throws an error with the reason if the task can't accept a message now. `isReply` marks an answer to the task's login
 * request, such as a code that a website has sent to the user.
 */
export function assertTaskAccepts(feed: TaskFeed, { isReply }: { isReply?: boolean }): void {
  const { latest, pendingLogin } = feed.store.getState().thread ?? {}
  if (latest?.status === 'waiting_question') throw new Error('请先回答上方的问题，确认后任务继续执行')
  if (latest?.status !== 'waiting_input') return
  // A message that isn't a reply would be sent to the website as the login code.
  if (!isReply) throw new Error('请先完成任务中的登录请求')
  if (!pendingLogin) throw new Error('当前没有待处理的登录请求，请稍后刷新重试')
}

/**
 * Sends the user's text according to the current state of the task: as the answer to a pending login request, to the
 * running round, or as the start of the next round.
 */
export async function submitRequirement(
  feed: TaskFeed,
  jobId: string,
  { content, attachments, skipUserMessage, sourceMessageId }: TaskRequirement,
  turn: { id?: string; isReply?: boolean } = { isReply: true },
): Promise<void> {
  assertTaskAccepts(feed, turn)
  const { latest, pendingLogin } = feed.store.getState().thread ?? {}
  if (latest?.status === 'waiting_input' && pendingLogin) {
    if (!content.trim()) return
    await RemoteJobsApi.loginReply(latest.id, pendingLogin.requestId, content.trim())
  } else {
    const message = { content: content.trim(), attachments, skipUserMessage, sourceMessageId, clientId: turn.id }
    await sendToThreadOnce(feed, message, (hasArrived) => RemoteJobsApi.sendMessage(jobId, message, hasArrived))
  }
  // The message has arrived. `refresh` never throws: a failure here would make the caller send the message again.
  await feed.refresh()
}
