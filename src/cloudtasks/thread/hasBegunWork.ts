import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'

/** The server may create a round before it stores the message that has started it. They are at most this far apart. */
const TOGETHER_MS = 5_000

/** Whether the assistant has begun to work on a message that the user sent to a task or a project. */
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
