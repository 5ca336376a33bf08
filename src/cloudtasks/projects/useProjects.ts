import { useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { projectKey, ProjectsApi, type Project, type ProjectEnvironment } from '@/services/ProjectsApi'

const ENVIRONMENT_MS = 15_000

/** The user's projects, in the server's order. Changes made through `ProjectsApi` appear automatically. */
export function useProjects({ enabled = true, archived = false } = {}) {
  const query = useLocalFirstQuery<Project[]>({
    key: ['project', archived ? 'archived' : 'list'],
    schema: 1,
    fetcher: archived ? ProjectsApi.listArchived : ProjectsApi.list,
    enabled,
  })
  return { ...query, projects: query.data ?? [] }
}

/** One project. Once it was opened, it is also available offline. */
export const useProject = (id: string) =>
  useLocalFirstQuery<Project>({
    key: projectKey(id),
    schema: 1,
    fetcher: () => ProjectsApi.get(id),
    enabled: !!id,
  })

/**
 * The resource usage of the cloud PC, polled while the screen is visible. If a request fails, the last figures stay.
 */
export function useProjectsEnvironment({ active = true, version = '' } = {}) {
  const [environment, setEnvironment] = useState<ProjectEnvironment>()
  usePolling({
    enabled: active,
    intervalMs: ENVIRONMENT_MS,
    // The caller changes `version` to load the usage at once, for example when the user presses "refresh".
    scopeKey: version,
    onPoll: async (signal) => {
      try {
        const answer = await ProjectsApi.environment()
        if (!signal.aborted) setEnvironment(answer)
      } catch (failure) {
        appLogger.warnUnlessTransient('[Projects] 云电脑用量加载失败（静默降级）', failure)
        // Thrown so that `usePolling` increases the interval while the server has problems.
        throw failure
      }
    },
  })
  return environment
}
