import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { ProjectsApi, type Project } from '@/services/ProjectsApi'

/** The user's projects as the server orders them. They are read again whenever one was changed here. */
export function useProjects({ enabled = true } = {}) {
  const query = useLocalFirstQuery<Project[]>({
    key: ['project', 'list'],
    schema: 1,
    policy: { ttlMs: 0 },
    fetcher: ProjectsApi.list,
    enabled,
  })
  return { ...query, projects: query.data ?? [] }
}
