import { useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { projectKey, ProjectsApi, type Project, type ProjectEnvironment } from '@/services/ProjectsApi'

const ENVIRONMENT_MS = 15_000

/** The user's projects, as the server orders them. Changes made through `ProjectsApi` show here by themselves. */
export function useProjects({ enabled = true, archived = false } = {}) {
  const query = useLocalFirstQuery<Project[]>({
    key: ['project', archived ? 'archived' : 'list'],
    schema: 1,
    policy: { eachVisit: true },
    fetcher: archived ? ProjectsApi.listArchived : ProjectsApi.list,
    enabled,
  })
  return { ...query, projects: query.data ?? [] }
}

/** One project, also without a link once it was opened. */
export const useProject = (id: string) =>
  useLocalFirstQuery<Project>({
    key: projectKey(id),
    schema: 1,
    // Its turns end and write files without this device.
    policy: { eachVisit: true },
    fetcher: () => ProjectsApi.get(id),
    enabled: !!id,
  })

/** The cloud PC's use of its resources, polled while the screen is on view. A failure leaves the last figures. */
export function useProjectsEnvironment({ active = true, version = '' } = {}) {
  const [environment, setEnvironment] = useState<ProjectEnvironment>()
  usePolling({
    enabled: active,
    intervalMs: ENVIRONMENT_MS,
    // Another one is asked for at once.
    scopeKey: version,
    onPoll: async (signal) => {
      try {
        const answer = await ProjectsApi.environment()
        if (!signal.aborted) setEnvironment(answer)
      } catch (failure) {
        appLogger.warnUnlessTransient('[Projects] 云电脑用量加载失败（静默降级）', failure)
        // A server in trouble is asked less and less often.
        throw failure
      }
    },
  })
  return environment
}
