import { ApiError } from '@/core/http/ApiError'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { DriveFolderListing } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'

interface DriveFolders {
  /** Undefined until the folder is loaded. */
  listing?: DriveFolderListing
  isLoading: boolean
  /** The folder was deleted, or the user has no access to it any more. */
  isGone: boolean
  /** The folder could not be loaded and isn't cached. */
  hasFailed: boolean
  refresh: () => Promise<void>
}

/** The subfolders of a folder, and the path to it. */
export function useDriveFolders(space: DriveSpace, folderId: string | null, enabled = true): DriveFolders {
  const { data, error, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: [space.isPrivate ? 'vault' : 'drive', 'folders', { parentId: folderId ?? 'root' }],
    // Names of private folders are never stored on the device.
    policy: { persistent: !space.isPrivate },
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
