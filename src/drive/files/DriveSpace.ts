import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import type { SaveTarget } from '@/media/saving/saveToDevice'
import type { driveApi, DriveCategory, DriveItem, DriveVideoPage } from '@/services/driveApi'

export type ThumbnailBackfill = DriveVideoPage['thumbnailBackfill']

/**
 * The operations on the files of the drive or of the private space. Both have an object of this type, so the same
 * components can show their files.
 */
export interface DriveSpace {
  /** Name of the top-level folder. */
  name: string
  /** The files are never stored unencrypted on the device, and deletions are permanent. */
  isPrivate: boolean
  listOf: (
    kind: DriveCategory,
    folderId: string | null,
    /**
     * Called whenever the first page of the list is loaded. `covers` says how many video covers are still being
     * generated.
     */
    onCovers?: (covers: ThumbnailBackfill) => void,
  ) => PagedListConfig<DriveItem>
  folders: Pick<typeof driveApi, 'listFolders' | 'createFolder' | 'renameFolder'> & {
    /** If missing, folders can't be moved. */
    moveFolder?: (typeof driveApi)['moveFolder']
    /** Returns the text that tells the user the result. */
    deleteFolder: (id: string) => Promise<string>
    /** Tells the user what happens to the files in a deleted folder. */
    afterDeletion: string
  }
  /** Returns the file's URL. Rejects if the file can't be read. */
  addressOf: (item: DriveItem) => Promise<string>
  /** Returns the URL of a live photo's video, if the item itself doesn't contain it. */
  livePhotoOf?: (item: DriveItem) => Promise<string>
  save: (item: DriveItem, filename: string) => Promise<SaveTarget>
  /** Returns the text that tells the user the result, as `rename` does. */
  moveFiles: (items: readonly DriveItem[], folderId: string | null, from: string | null) => Promise<string>
  deleteFile: (item: DriveItem) => Promise<unknown>
  /** Called once after several deletions, so that no list shows the files any more. */
  forgetFiles: (ids: readonly string[]) => Promise<unknown>
  rename?: (item: DriveItem, name: string) => Promise<string>
  canShare: boolean
  /**
   * Moves files into or out of the private space. Shows the result to the user and returns the ids of the moved files.
   */
  switchPrivacy?: (items: readonly DriveItem[]) => Promise<string[]>
  /** The operations on web pages. If missing, `webPageSpace` creates them. */
  webPages?: DriveSpace
  /** Loads a private web page, which has no public address. */
  readPage?: (item: DriveItem) => Promise<{ title: string; html: string }>
}
