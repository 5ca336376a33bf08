import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import type { SaveTarget } from '@/media/saving/saveToDevice'
import type { driveApi, DriveCategory, DriveItem, DriveVideoPage } from '@/services/driveApi'

export type ThumbnailBackfill = DriveVideoPage['thumbnailBackfill']

/**
 * Where files lie, and what can be done with them there. The tabs know nothing else: the drive is one such place, the
 * private space another.
 */
export interface DriveSpace {
  /** What the top level is called. */
  name: string
  /** Its files are kept nowhere in the clear, and a deletion is for good. */
  isPrivate: boolean
  listOf: (
    kind: DriveCategory,
    folderId: string | null,
    /** Hears with each first page which covers are still being made. */
    onCovers?: (covers: ThumbnailBackfill) => void,
  ) => PagedListConfig<DriveItem>
  folders: Pick<typeof driveApi, 'listFolders' | 'createFolder' | 'renameFolder'> & {
    /** Without it folders stay where they are. */
    moveFolder?: (typeof driveApi)['moveFolder']
    /** Gives back the words that tell how it went. */
    deleteFolder: (id: string) => Promise<string>
    /** What becomes of the files in a deleted folder. */
    afterDeletion: string
  }
  /** Rejects when the file cannot be read. */
  addressOf: (item: DriveItem) => Promise<string>
  /** The moving part of a live photo, where it has no address of its own. */
  livePhotoOf?: (item: DriveItem) => Promise<string>
  save: (item: DriveItem, filename: string) => Promise<SaveTarget>
  /** Gives back the words that tell how it went, as renaming does. */
  moveFiles: (items: readonly DriveItem[], folderId: string | null, from: string | null) => Promise<string>
  deleteFile: (item: DriveItem) => Promise<unknown>
  /** Once after several deletions: no copy on this device tells of them any more. */
  forgetFiles: (ids: readonly string[]) => Promise<unknown>
  rename?: (item: DriveItem, name: string) => Promise<string>
  canShare: boolean
  /** Into the private space, or out of it. Tells the user how it went, and gives back what has moved. */
  switchPrivacy?: (items: readonly DriveItem[]) => Promise<string[]>
  /** The same place for its web pages, where it has calls of its own for them. */
  webPages?: DriveSpace
  /** A web page that opens only here. */
  readPage?: (item: DriveItem) => Promise<{ title: string; html: string }>
}
