import { useState } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import {
  changedPermissions,
  normalizeJobPermissions,
  withChangedPermissions,
  type JobPermissions,
} from '@/settings/permissions/jobPermissions'
import { taskChoices } from './taskChoices'

const readDefaults = async () => normalizeJobPermissions((await RemoteJobsApi.permissionDefaults()).defaults)

/** The permissions of the task that is being written. */
export function useTaskPermissions() {
  const query = useLocalFirstQuery<JobPermissions>({
    key: ['assistant-settings', 'task-permissions'],
    schema: 1,
    policy: { eachVisit: true },
    fetcher: readDefaults,
  })
  const { data: defaults, refresh } = query
  const { permissions: saved } = taskChoices.useEntered()
  /** What the user has changed since the sheet was opened. Without `permissions`, the task will use the defaults. */
  const [edited, setEdited] = useState<{ permissions?: Partial<JobPermissions> }>()
  const changes = edited ? edited.permissions : saved
  // Permissions that weren't changed here follow the user's defaults, even if those are loaded later.
  const value = withChangedPermissions(defaults ?? normalizeJobPermissions(undefined), changes ?? {})
  return {
    value,
    defaults,
    isKnown: defaults !== undefined,
    hasFailed: !defaults && !query.isInitialLoading && !query.isRefreshing,
    readAgain: () => void refresh({ force: true }),
    isOwn: changes !== undefined,
    change: (next: JobPermissions) => {
      const more = changedPermissions(value, next)
      setEdited({ permissions: { ...changes, ...more, privacy: { ...changes?.privacy, ...more.privacy } } })
    },
    reset: () => setEdited({}),
    save: () => {
      if (edited) taskChoices.change((choices) => ({ ...choices, permissions: edited.permissions }))
      setEdited(undefined)
    },
    discard: () => setEdited(undefined),
    /** The value for the server: `undefined` if the task uses the defaults. */
    toSend: async () => saved && withChangedPermissions(defaults ?? (await readDefaults()), saved),
  }
}
