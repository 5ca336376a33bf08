import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'

/** The server may store a message and begin its work in either order. */
const TOGETHER_MS = 5_000

/** Whether a task or a project has begun anything since a message was stored, or has taken that in. */
export async function hasBegunWork(
  sessionId: string,
  { id, timestamp }: { id: string; timestamp: string },
  togetherMs = TOGETHER_MS,
): Promise<boolean> {
  const [kind, workId = ''] = sessionId.split(':')
  const isLater = ({ createdAt }: { createdAt: string }) => Date.parse(createdAt) > Date.parse(timestamp) - togetherMs
  if (kind === 'project') return (await ProjectConversationApi.detail(workId)).turns.some(isLater)
  const { jobs = [], steerings = [] } = await RemoteJobsApi.getThread(workId)
  return jobs.some(isLater) || steerings.some(({ sourceMessageId }) => sourceMessageId === id)
}
