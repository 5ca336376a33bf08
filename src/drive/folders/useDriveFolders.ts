import { ApiError } from '@/core/http/ApiError'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { DriveFolderListing } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'

interface DriveFolders {
  /** Undefined until the folder is known. */
  listing?: DriveFolderListing
  isLoading: boolean
  /** It was deleted, or is no longer the user's. */
  isGone: boolean
  /** What lies in it is unknown, and nothing is on its way. */
  hasFailed: boolean
  refresh: () => Promise<void>
}

/** What folders lie in a folder, and the way down to it. */
export function useDriveFolders(space: DriveSpace, folderId: string | null, enabled = true): DriveFolders {
  const { data, error, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: [space.isPrivate ? 'vault' : 'drive', 'folders', { parentId: folderId ?? 'root' }],
    // Other devices change folders too. Private names are written down nowhere.
    policy: { eachVisit: true, persistent: !space.isPrivate },
    fetcher: () => space.folders.listFolders(folderId),
    enabled,
  })
  const isLoading = isInitialLoading || (isRefreshing && !data)
  const isGone = folderId !== null && error instanceof ApiError && [403, 404].includes(error.status)
  return {
    listing: data,
    isLoading,
    isGone,
    hasFailed: enabled && !data && !isLoading && !isGone,
    refresh,
  }
}
