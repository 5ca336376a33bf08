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
}

/** What folders lie in a folder, and the way down to it. */
export function useDriveFolders(space: DriveSpace, folderId: string | null, enabled = true): DriveFolders {
  const { data, error, isInitialLoading, isRefreshing } = useLocalFirstQuery({
    key: [space.isPrivate ? 'vault' : 'drive', 'folders', { parentId: folderId ?? 'root' }],
    // Other devices change folders too. Private names are written down nowhere.
    policy: { eachVisit: true, persistent: !space.isPrivate },
    fetcher: () => space.folders.listFolders(folderId),
    enabled,
  })
  return {
    listing: data,
    isLoading: isInitialLoading || (isRefreshing && !data),
    isGone: folderId !== null && error instanceof ApiError && [403, 404].includes(error.status),
  }
}
