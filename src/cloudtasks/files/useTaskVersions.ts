import { useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses } from '@/services/remoteJobStatus'
import { useStableContent } from './useStableContent'

const VERSIONS_POLL_MS = 10_000
const FILES_POLL_MS = 3_000
const MAX_FILES = 60

/** Loads the versions of a task, and the files of the selected one. */
export function useTaskVersions(jobId: string) {
  const versions = useLocalFirstQuery({
    key: ['remote-job', 'versions', { jobId }],
    schema: 1,
    fetcher: () => RemoteJobsApi.getVersions(jobId),
  })
  const view = versions.data
  usePolling({
    enabled: !!view && ActiveJobStatuses.includes(view.status),
    intervalMs: VERSIONS_POLL_MS,
    onPoll: () => versions.refresh({ force: true, isSilent: true }),
  })

  const [wishedId, select] = useState<string>()
  const list = view?.versions ?? []
  // If the selected version no longer exists, the current one is shown.
  const selectedId = list.some((version) => version.jobId === wishedId)
    ? wishedId
    : (view?.currentVersionJobId ?? view?.latestJobId)
  const selected = list.find((version) => version.jobId === selectedId)

  const files = useLocalFirstQuery({
    key: ['remote-job', 'artifacts', { jobId, version: selectedId }],
    schema: 1,
    fetcher: () => RemoteJobsApi.getArtifacts(jobId, { limit: MAX_FILES, jobId: selectedId }),
    // The files are also loaded if loading the versions has failed.
    enabled: !versions.isInitialLoading,
  })
  usePolling({
    enabled: !!files.data && ActiveJobStatuses.includes(files.data.status),
    intervalMs: FILES_POLL_MS,
    onPoll: () => files.refresh({ force: true, isSilent: true }),
  })
  const isOnline = useOnlineStatus()
  const shown = useStableContent(files.data, (answer) => answer?.outputs[0]?.url)
  return {
    title: shown?.title ?? view?.title,
    versions: list,
    selected,
    select,
    files: shown,
    // Offline without a cached copy counts as a failure, because nothing is being loaded.
    hasFailed: files.error !== null || (!files.data && !isOnline),
    isRefreshing: files.isRefreshing,
    refresh: () => void files.refresh({ force: true }),
  }
}
