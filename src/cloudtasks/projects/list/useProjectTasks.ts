import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi, type Project } from '@/services/ProjectsApi'
import type { ProjectConversation } from '@/services/projectTurns'
import { isConversationActive } from '../turnTexts'

export interface ProjectTask {
  project: Pick<Project, 'id' | 'name'>
  conversation: ProjectConversation
}

interface ProjectTasks {
  projects: Project[]
  tasks: ProjectTask[]
}

const ACTIVE_POLL_MS = 10_000
const IDLE_POLL_MS = 30_000

async function loadProjectTasks(): Promise<ProjectTasks> {
  const projects = await ProjectsApi.list()
  const lists = await Promise.all(
    projects
      .filter(({ taskCount }) => taskCount > 0)
      .map(async ({ id, name }) =>
        (await ProjectConversationApi.list(id)).map((conversation) => ({ project: { id, name }, conversation })),
      ),
  )
  return { projects, tasks: lists.flat() }
}

/** All projects, and all conversations in them, for a pane that is on view. */
export function useProjectTasks(isActive: boolean) {
  const query = useLocalFirstQuery<ProjectTasks>({
    key: ['project', 'tasks'],
    schema: 1,
    policy: { ttlMs: 0 },
    fetcher: loadProjectTasks,
    enabled: isActive,
  })
  const tasks = query.data?.tasks ?? []
  const isWorking = tasks.some(({ conversation }) => isConversationActive(conversation))
  usePolling({
    enabled: isActive,
    intervalMs: isWorking ? ACTIVE_POLL_MS : IDLE_POLL_MS,
    pollImmediately: false,
    onPoll: async () => query.refresh(),
  })
  return { ...query, projects: query.data?.projects, tasks }
}
