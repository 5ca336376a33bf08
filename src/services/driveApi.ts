import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { updateInCache } from '@/localdata/queryCache/removeFromCache'
import { cacheDriveItems, readDriveListCopy, withDriveListCache } from './driveCache'
import { withPendingEdits } from './driveWebPageEdits'

export const DRIVE_PAGE_SIZE = 16

export type DriveCategory = 'image' | 'audio' | 'video' | 'file' | 'webpage'

/** The id of a folder. `undefined` means all folders, `null` the top level. */
export type FolderPlace = string | null | undefined

interface DriveRecord {
  id: string
  filename: string
  size: number
  mimeType: string
  createdAt: string
  /** Signed, so it expires. */
  url: string
}

export interface DriveImage extends DriveRecord {
  key?: string
  thumbnailUrl?: string
  width?: number
  height?: number
  aiDescription?: string
  shotAt?: string
  locationName?: string
  latitude?: number
  longitude?: number
  cameraMake?: string
  cameraModel?: string
  livePhotoVideo?: { id: string; url: string; filename: string }
}

export interface DriveAudio extends DriveRecord {
  duration?: number
  title?: string
  artist?: string
  album?: string
  /** An endless sound, such as rain. */
  loops?: boolean
  /** "recording" for a voice recording that was made in the app. */
  purpose?: string | null
}

export interface DriveVideo extends DriveRecord {
  thumbnailUrl?: string
  width?: number
  height?: number
  duration?: number
  aiDescription?: string
  aiSegments?: unknown
}

export interface DriveFile extends DriveRecord {
  /** "office-doc" marks a document that the assistant made. */
  type?: string
}

export interface DriveWebPageRecord {
  id: string
  token: string
  title: string
  description?: string
  screenshotUrl?: string
  createdAt: string
  hasWords?: boolean
}

/** An item of any category, for mixed lists. */
export type DriveItem = DriveRecord &
  Partial<Omit<DriveImage & DriveAudio & DriveVideo, keyof DriveRecord>> & {
    category: DriveCategory
    fileType?: string
    webPageToken?: string
    description?: string
    /**
     * Only for items in the private space: whether the chat message that contains the item also has text. The app then
     * warns the user that deleting the message's last item also deletes the text.
     */
    hasWords?: boolean
  }

export interface DriveFolder {
  id: string
  name: string
  parentId: string | null
  fileCount: number
  folderCount?: number
  createdAt: string
  /** True in the private space: the server sends the name encrypted. */
  encrypted?: boolean
}

export interface DriveFolderListing {
  parentId: string | null
  folders: DriveFolder[]
  /** From the top level down to the folder itself. */
  breadcrumb: { id: string; name: string }[]
}

interface Page {
  total: number
  page: number
  totalPages: number
}

export type DriveListPage = Page & { items: DriveItem[] }
export type DriveVideoPage = Page & {
  videos: DriveVideo[]
  /** Thumbnails that the server is still creating. */
  thumbnailBackfill?: { pending: number; running: number }
}

export interface TrashedFile {
  id: string
  filename: string
  size: number
  category: string
  createdAt: string
  deletedAt: string
  /** A diary or a theme uses the file. If the file is deleted permanently, it disappears there too. */
  isInDiary?: boolean
}

export interface DriveProposalOutcome {
  status: string
  applied: number | null
  errors: string[]
  alreadyResolved?: boolean
}

/**
 * The number of web pages at the top level. They are read only for page 1 of the list. The other pages need the number
 * for their `total`.
 */
let rootWebPageCount = 0

const placeParam = (folderId: FolderPlace): string | undefined => (folderId === null ? 'root' : folderId)

function lister<Name extends string, Record extends { id: string }, Answer extends { [name in Name]: Record[] }>(
  path: string,
  name: Name,
  category: DriveCategory,
) {
  return async (page = 1, pageSize = DRIVE_PAGE_SIZE, folder?: FolderPlace): Promise<Page & Answer> => {
    const params = { page, pageSize, folderId: placeParam(folder) }
    return withDriveListCache(name, params, async () => {
      const answer = await apiClient.get<Page & Answer>(path, params)
      cacheDriveItems(category, answer[name])
      return answer
    })
  }
}

type ImagePage = Page & { images: DriveImage[] }
type AudioPage = Page & { audios: DriveAudio[] }
type FilePage = Page & { files: DriveFile[] }

const listImages = lister<'images', DriveImage, ImagePage>('/images', 'images', 'image')
const listAudios = lister<'audios', DriveAudio, AudioPage>('/upload/audios', 'audios', 'audio')
const listVideos = lister<'videos', DriveVideo, DriveVideoPage>('/upload/videos', 'videos', 'video')
const listFiles = lister<'files', DriveFile, FilePage>('/upload/files', 'files', 'file')

/** The cached answer for one page of a list. */
export const readDriveListPage = <Answer>(scope: string, page: number, pageSize: number, folder: FolderPlace) =>
  readDriveListCopy<Answer>(scope, { page, pageSize, folderId: placeParam(folder) })

async function listWebPages(folder?: FolderPlace): Promise<DriveWebPageRecord[]> {
  const params = { folderId: placeParam(folder) }
  const known = await withDriveListCache('webpages', params, async () => {
    const pages = await apiClient.get<DriveWebPageRecord[]>('/pages', params)
    cacheDriveItems('webpage', pages)
    return pages
  })
  return withPendingEdits(known, folder)
}

/** The cached answer of `listWebPages`. */
export async function readWebPagesCopy(folder: FolderPlace) {
  const copy = await readDriveListCopy<DriveWebPageRecord[]>('webpages', { folderId: placeParam(folder) })
  return copy && { ...copy, data: await withPendingEdits(copy.data, folder) }
}

export const webPageItem = ({
  id,
  title,
  token,
  screenshotUrl,
  createdAt,
  description,
  hasWords,
}: DriveWebPageRecord): DriveItem => ({
  id,
  category: 'webpage',
  filename: title || '未命名网页',
  size: 0,
  mimeType: 'text/html',
  createdAt,
  url: `/pages?token=${encodeURIComponent(token)}`,
  thumbnailUrl: screenshotUrl,
  webPageToken: token,
  description,
  hasWords,
})

/** All categories in one list, newest first. Page 1 of the top level contains all of its web pages. */
async function listAll(page = 1, pageSize = DRIVE_PAGE_SIZE, folder?: FolderPlace): Promise<DriveListPage> {
  const isRoot = folder === null
  return mixed(
    page,
    isRoot,
    await Promise.all([
      listImages(page, pageSize, folder),
      listAudios(page, pageSize, folder),
      listVideos(page, pageSize, folder),
      listFiles(page, pageSize, folder),
      isRoot && page === 1 ? listWebPages(null) : [],
    ]),
  )
}

function mixed(
  page: number,
  isRoot: boolean,
  [images, audios, videos, files, webPages]: [ImagePage, AudioPage, DriveVideoPage, FilePage, DriveWebPageRecord[]],
): DriveListPage {
  if (isRoot && page === 1) rootWebPageCount = webPages.length
  const items: DriveItem[] = [
    ...images.images.map((item) => ({ ...item, category: 'image' as const })),
    ...audios.audios.map((item) => ({ ...item, category: 'audio' as const })),
    ...videos.videos.map((item) => ({ ...item, category: 'video' as const })),
    ...files.files.map(({ type, ...item }) => ({ ...item, category: 'file' as const, fileType: type })),
    ...webPages.map(webPageItem),
  ]
  const lists = [images, audios, videos, files]
  return {
    items: items.sort((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt)),
    total: lists.reduce((sum, { total }) => sum + total, isRoot ? rootWebPageCount : 0),
    page,
    totalPages: Math.max(...lists.map(({ totalPages }) => totalPages)),
  }
}

const folderAt = (id: string): string => `/drive/folders/${pathSegment(id)}`
const fileAt = (id: string): string => `/upload/${pathSegment(id)}`

const changed = <T>(write: Promise<T>): Promise<T> => refreshAfter(write, 'drive')

/** Messages that the server has deleted because they contained nothing but a deleted file. */
interface DeletedMessages {
  deletedMessageIds?: string[]
}

/**
 * Files, folders and web pages of the user's drive. Lists that were read before also work offline; changes need the
 * server.
 */
export const driveApi = {
  listImages,
  listAudios,
  listVideos,
  listFiles,
  listWebPages,
  listAll,

  /** A file of any category, unless it is in the trash or in the private space. */
  getFile: async (id: string) => apiClient.get<DriveFile & DriveAudio>(`/upload/files/${pathSegment(id)}`),

  /** Not cached here. Screens cache the folders themselves, for example with `useDriveFolders`. */
  listFolders: (parentId?: string | null) =>
    apiClient.get<DriveFolderListing>('/drive/folders', { parentId: parentId ?? 'root' }),
  /** After a lost response, the folder is looked up by its name: a repeated request would be refused. */
  createFolder: (name: string, parentId?: string | null) =>
    writeOnce(
      () => changed(apiClient.post<DriveFolder>('/drive/folders', { name, parentId: parentId ?? null })),
      async () => (await driveApi.listFolders(parentId)).folders.find((folder) => folder.name === name),
    ),
  renameFolder: async (id: string, name: string) => changed(sets.patch(folderAt(id), { name })),
  moveFolder: async (id: string, parentId: string | null) => changed(sets.patch(`${folderAt(id)}/move`, { parentId })),
  /** If the folder was already deleted, the number of its files is unknown, and the result is 0. */
  deleteFolder: async (id: string) =>
    (await changed(deleteOnce<{ removedFiles: number }>(folderAt(id)))) ?? { removedFiles: 0 },

  moveFiles: (fileIds: readonly string[], folderId?: string | null) =>
    changed(sets.about(fileIds).patch<{ moved: number }>('/drive/files/move', { fileIds, folderId: folderId ?? null })),
  renameItem: async (id: string, filename: string) => {
    await changed(sets.patch(`${fileAt(id)}/rename`, { filename }))
    // For a piece of music, lists show the title instead of the file name, so the title is changed too.
    const rename = ({ title }: Record<string, unknown>) => ({ filename, ...(title ? { title: filename } : {}) })
    await Promise.all(['drive', 'album'].map((namespace) => updateInCache(namespace, id, rename)))
  },
  /**
   * Moves the item to the trash. The caller refreshes the lists by `removeFromCachedLists`, once for all deleted items.
   */
  deleteItem: async (id: string) => deleteOnce(fileAt(id)),

  renameWebPage: async (token: string, title: string) =>
    refreshAfter(changed(sets.patch(`/pages/${pathSegment(token)}/rename`, { title })), 'webpage'),
  /**
   * Moves the page into the private space. To move it back, the user has to unlock the private space. A repeated
   * request would be refused, so after a lost response `isHidden` finds out whether the first one has worked.
   */
  hideWebPage: async (token: string, isHidden: () => Promise<boolean>) =>
    refreshAfter(
      changed(
        writeOnce(() => apiClient.patch<unknown>(`/pages/${pathSegment(token)}/privacy`, { privacy: true }), isHidden),
      ),
      'webpage',
    ),
  moveWebPages: (tokens: readonly string[], folderId?: string | null) =>
    changed(
      sets
        .about(tokens)
        .patch<{ moved: number }>('/pages/move', { tokens, folderId: folderId ?? null, privacy: false }),
    ),

  getTrash: () => apiClient.get<TrashedFile[]>('/upload/trash'),
  restoreTrashItem: async (id: string) => changed(sets.post(`${fileAt(id)}/restore`)),
  permanentDeleteTrashItem: async (id: string) => changed(deleteOnce<DeletedMessages>(`${fileAt(id)}/permanent`)),
  emptyTrash: () => changed(deleteOnce<DeletedMessages>('/upload/trash/empty')),

  confirmChangeProposal: async (id: string, body: { action: 'accept' | 'reject' }) =>
    changed(sets.post<DriveProposalOutcome>(`/ai/drive-proposals/${pathSegment(id)}/confirm`, body)),
}
