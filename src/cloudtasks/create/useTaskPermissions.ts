import { useState } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { changedPermissions, normalizeJobPermissions, type JobPermissions } from '@/settings/permissions/jobPermissions'

type Changes = Partial<JobPermissions>

const readDefaults = async () => normalizeJobPermissions((await RemoteJobsApi.permissionDefaults()).defaults)

/** The rest is as the user has it for every task, also when that is known only later. */
const withDefaults = (defaults: JobPermissions, changes: Changes): JobPermissions => ({
  ...defaults,
  ...changes,
  privacy: { ...defaults.privacy, ...changes.privacy },
})

/** What the task that is being written may do. */
export function useTaskPermissions() {
  const { data: defaults } = useLocalFirstQuery<JobPermissions>({
    key: ['assistant-settings', 'task-permissions'],
    schema: 1,
    policy: { ttlMs: 0 },
    fetcher: readDefaults,
  })
  const [changes, setChanges] = useState<Changes>()
  const value = withDefaults(defaults ?? normalizeJobPermissions(undefined), changes ?? {})
  return {
    value,
    defaults,
    isOwn: changes !== undefined,
    change: (next: JobPermissions) =>
      setChanges((known) => {
        const more = changedPermissions(value, next)
        return { ...known, ...more, privacy: { ...known?.privacy, ...more.privacy } }
      }),
    reset: () => setChanges(undefined),
    /** For the server: nothing when the task takes the defaults. */
    toSend: async () => changes && withDefaults(defaults ?? (await readDefaults()), changes),
  }
}
