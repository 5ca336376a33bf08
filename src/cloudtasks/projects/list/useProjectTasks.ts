import { useEffect, useRef } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi, type Project } from '@/services/ProjectsApi'
import type { ProjectConversation } from '@/services/projectTurns'
import { loadOwnersInBatches } from '../../rows/loadOwnersInBatches'
import { useKeepDataWhileInactive } from '../../rows/useKeepDataWhileInactive'
import { isConversationActive } from '../turnTexts'

export interface ProjectTask {
  project: Pick<Project, 'id' | 'name'>
  conversation: ProjectConversation
}

interface ProjectWithTasks extends Pick<Project, 'id' | 'name' | 'lastTaskAt'> {
  conversations: ProjectConversation[]
}
interface ProjectTasks {
  projects: Project[]
  items: ProjectWithTasks[]
  /** Some of the conversations could not be read. */
  isIncomplete: boolean
}

const ACTIVE_POLL_MS = 10_000
const IDLE_POLL_MS = 30_000

/** Nothing has happened in the project since its conversations were loaded, so they needn't be loaded again. */
const isSettled = (project: Project, { lastTaskAt, conversations }: ProjectWithTasks): boolean =>
  lastTaskAt === project.lastTaskAt &&
  conversations.length === project.taskCount &&
  project.activeTaskCount === 0 &&
  !conversations.some(isConversationActive)

/** All projects and their conversations. They are polled while the pane is visible. */
export function useProjectTasks(isActive: boolean) {
  const { canWork } = usePageActivity()
  const isWanted = useRef(isActive && canWork)
  useEffect(() => {
    isWanted.current = isActive && canWork
  }, [isActive, canWork])
  const query: LocalFirstQueryState<ProjectTasks> = useLocalFirstQuery<ProjectTasks>({
    key: ['project', 'tasks'],
    schema: 2,
    async fetcher() {
      const projects = await ProjectsApi.list()
      const answer = await loadOwnersInBatches({
        owners: projects.filter(({ taskCount }) => taskCount > 0),
        previous: query.data?.items ?? [],
        isWanted: () => isWanted.current,
        load: async (project, previous): Promise<ProjectWithTasks> => {
          const { id, name, lastTaskAt } = project
          const isKnown = previous && isSettled(project, previous)
          return {
            id,
            name,
            lastTaskAt,
            conversations: isKnown ? previous.conversations : await ProjectConversationApi.list(id),
          }
        },
      })
      return { ...answer, projects }
    },
    enabled: isActive,
  })
  const shown = useKeepDataWhileInactive(query, isActive)
  const tasks = (shown.data?.items ?? []).flatMap((project): ProjectTask[] =>
    project.conversations.map((conversation) => ({ project, conversation })),
  )
  const isWorking =
    tasks.some(({ conversation }) => isConversationActive(conversation)) ||
    // `activeTaskCount` may include a conversation that has just ended. Until the next poll, the user can't archive or
    // delete the project, so that poll has to come soon.
    shown.data?.projects.some(({ activeTaskCount }) => activeTaskCount > 0)
  usePolling({
    enabled: isActive,
    intervalMs: isWorking ? ACTIVE_POLL_MS : IDLE_POLL_MS,
    pollImmediately: false,
    onPoll: async () => query.refresh(),
  })
  return { ...shown, projects: shown.data?.projects, tasks }
}
