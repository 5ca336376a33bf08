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
    fetcher: readDefaults,
  })
  const { data: defaults, refresh } = query
  const { permissions: changes } = taskChoices.useEntered()
  // Permissions that weren't changed here follow the user's defaults, even if those are loaded later.
  const value = withChangedPermissions(defaults ?? normalizeJobPermissions(undefined), changes ?? {})
  return {
    value,
    defaults,
    isKnown: defaults !== undefined,
    hasFailed: !defaults && !query.isInitialLoading && !query.isRefreshing,
    readAgain: () => void refresh({ force: true }),
    isOwn: changes !== undefined,
    change: (next: JobPermissions) =>
      taskChoices.change(({ permissions: known, ...others }) => {
        const more = changedPermissions(value, next)
        return { ...others, permissions: { ...known, ...more, privacy: { ...known?.privacy, ...more.privacy } } }
      }),
    reset: () => taskChoices.change((choices) => ({ ...choices, permissions: undefined })),
    /** The value for the server: `undefined` if the task uses the defaults. */
    toSend: async () => changes && withChangedPermissions(defaults ?? (await readDefaults()), changes),
  }
}
