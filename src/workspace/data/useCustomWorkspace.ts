import { usePolling } from '@/core/activity/usePolling'
import { messageOf } from '@/core/text/messageOf'
import { fetchAndCache, writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { workspaceApi } from '@/services/workspaceApi'
import type {
  WorkspaceGeneration,
  WorkspaceState,
  WorkspaceTemplate,
  WorkspaceVersion,
} from '@/services/workspaceRecords'

const POLL_MS = 3000
const NO_TEMPLATES: WorkspaceTemplate[] = []

export const isActiveGeneration = ({ status }: WorkspaceGeneration): boolean =>
  status === 'pending' || status === 'queued'

/**
 * The records have another namespace. Otherwise `reloadWorkspace` would load them again too, and a missing dataset,
 * which calls `reloadWorkspace`, would be requested in an endless loop.
 */
const WORKSPACE: LocalFirstQuery<WorkspaceState> = {
  key: ['workspace-versions', 'live'],
  fetcher: () => workspaceApi.read(),
}

/** Shows this state on all open pages. */
const showWorkspace = (state: WorkspaceState) => writeLocalFirstAndNotify(WORKSPACE.key, state)

/** Loads the workspace again. Rejects on failure, so that the caller can show the error. */
export async function reloadWorkspace(): Promise<void> {
  await fetchAndCache(WORKSPACE)
  notifyLocalFirstInvalidation(WORKSPACE.key[0])
}

/** Loads the user's workspace, and polls it while the assistant is changing it. */
export function useCustomWorkspace(account: string | undefined, { withTemplates = true } = {}) {
  const state = useLocalFirstQuery({ ...WORKSPACE, enabled: !!account })
  const templates = useLocalFirstQuery({
    key: ['workspace-templates', 'list'],
    fetcher: () => workspaceApi.templates(),
    enabled: !!account && withTemplates,
    policy: { ttlMs: 0 },
  })
  const { data } = state
  usePolling({
    enabled: !!data?.generations.some(isActiveGeneration),
    intervalMs: POLL_MS,
    pollImmediately: false,
    onPoll: () => state.refresh({ isSilent: true }),
  })
  const failure = (!data && state.error) || (!templates.data && templates.error)
  return {
    data: data ?? null,
    readAt: state.savedAt ?? 0,
    templates: templates.data ?? NO_TEMPLATES,
    error: failure ? messageOf(failure, '工作台加载失败') : '',
    /** Rejects on failure, so that the caller can show the error. */
    refresh: async () => {
      if (templates.error) void templates.refresh()
      await reloadWorkspace()
    },
    /** Shows a design request that the server has accepted, before the workspace is loaded again. */
    acceptGeneration: (generation: WorkspaceGeneration) =>
      data &&
      void showWorkspace({
        ...data,
        generations: [generation, ...data.generations.filter(({ id }) => id !== generation.id)],
      }),
    /** Shows a version that the server has published, before the workspace is loaded again. */
    showActive: async (active: WorkspaceVersion) => data && showWorkspace({ ...data, active }),
  }
}
