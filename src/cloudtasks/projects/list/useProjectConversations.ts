import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import type { ProjectConversation } from '@/services/projectTurns'
import { isConversationActive } from '../turnTexts'

const ACTIVE_POLL_MS = 2_000
const IDLE_POLL_MS = 10_000

/** The conversations of one project, polled more often while one of them is active. */
export function useProjectConversations(projectId: string, { pollWhileIdle = true } = {}) {
  const query = useLocalFirstQuery<ProjectConversation[]>({
    key: ['project-conversation', 'list', { projectId }],
    schema: 1,
    fetcher: async () => ProjectConversationApi.list(projectId),
    enabled: projectId !== '',
  })
  const conversations = query.data ?? []
  const hasActive = conversations.some(isConversationActive)
  usePolling({
    enabled: projectId !== '' && (pollWhileIdle || hasActive),
    intervalMs: hasActive ? ACTIVE_POLL_MS : IDLE_POLL_MS,
    pollImmediately: false,
    // If the list can't be loaded, an error with a retry button is shown. Without `isSilent`, each poll would hide it
    // for a moment.
    onPoll: async () => query.refresh({ isSilent: true }),
  })
  return { ...query, conversations, hasActive }
}
