/*
 * Loads one cloud task with its conversation and keeps both fresh while the task runs. `readTask`
 * does the fetching, the local-first query holds the result, and polling forces a refresh through
 * that same query, so the page has a single source of data.
 */
import type { ChatMessage } from '@/chat/engine/types'
import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { MessageApi } from '@/services/MessageApi'
import { RemoteJobsApi, type RemoteJobThread } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses } from '@/services/remoteJobStatus'

interface TaskChatDetail {
  thread: RemoteJobThread
  /** The newest first, as the server has them. */
  messages: ChatMessage[]
}

const POLL_MS = 3_000

/**
 * The two requests can't run in parallel, because the session id of the messages is built from the
 * root id in the thread. If either request fails, the whole read fails. At most 100 messages are
 * asked for.
 */
async function readTask(jobId: string): Promise<TaskChatDetail> {
  const thread = await RemoteJobsApi.getThread(jobId)
  const sessionId = `task:${thread.root.id}`
  const messages = await MessageApi.list({ source: 'chat', sessionId, limit: 100 })
  return { thread, messages: messages as unknown as ChatMessage[] }
}

/** One cloud task with what was said in it; followed while it runs. */
export function useTaskChat(jobId: string) {
  const query = useLocalFirstQuery<TaskChatDetail>({
    key: ['remote-job', 'detail', { jobId }],
    schema: 2,
    fetcher: () => readTask(jobId),
    enabled: !!jobId,
  })
  // Until data arrives, `thread` is undefined, which keeps polling off and makes `task` undefined.
  const { thread, messages = [] } = query.data ?? {}
  usePolling({
    enabled: !!thread && ActiveJobStatuses.includes(thread.latest.status),
    intervalMs: POLL_MS,
    onPoll: () => query.refresh({ force: true }),
  })
  // The spread copies the array first, because `reverse` works in place and would flip the query's
  // own data at each render.
  return {
    task: thread && { ...thread.latest, taskId: thread.root.id, title: thread.root.title },
    messages: [...messages].reverse(),
    isLoading: query.isInitialLoading,
    reload: () => void query.refresh({ force: true }),
  }
}
