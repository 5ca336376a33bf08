import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { removeFromCachedLists, withPendingCorrections } from '@/media/album/albumImagesApi'
import { isSignedUrlExpired } from '@/media/isSignedUrlExpired'
import { vaultFiles } from '@/media/private/vaultFiles'
import { downloadDriveFile } from '@/media/saving/downloadDriveFile'
import {
  driveApi,
  readDriveListPage,
  readWebPagesCopy,
  webPageItem,
  type DriveCategory,
  type DriveItem,
  type DriveVideoPage,
  type DriveWebPageRecord,
} from '@/services/driveApi'
import { removeFromFolderCache } from '@/services/driveCache'
import type { DriveSpace } from '../files/DriveSpace'

interface ListAnswer extends Pick<DriveVideoPage, 'total' | 'totalPages' | 'thumbnailBackfill'> {
  images?: object[]
  audios?: object[]
  videos?: object[]
  files?: { type?: string }[]
}

const LISTS = {
  image: ['images', driveApi.listImages],
  audio: ['audios', driveApi.listAudios],
  video: ['videos', driveApi.listVideos],
  file: ['files', driveApi.listFiles],
} as const

const FALLBACK_EXTENSIONS: Partial<Record<DriveCategory, string>> = { image: 'jpg', video: 'mp4' }

/**
 * Keeps the URLs of an item that is already shown, unless they have expired. The response may contain newly signed URLs,
 * and a new URL would load the picture again.
 */
const renew = (shown: DriveItem, fresh: DriveItem): DriveItem =>
  isSignedUrlExpired(shown.url)
    ? fresh
    : { ...fresh, url: shown.url, thumbnailUrl: shown.thumbnailUrl || fresh.thumbnailUrl }

/** The settings that the file lists of the drive and of the private space have in common. */
export const driveListConfig: Pick<PagedListConfig<DriveItem>, 'domain' | 'pageSize' | 'getId' | 'renew'> = {
  domain: 'drive',
  pageSize: 16,
  getId: ({ id }) => id,
  renew,
}

const listOf: DriveSpace['listOf'] = (kind, folderId, onCovers) => {
  if (kind === 'webpage') return webPagesIn(folderId)
  const [scope, ask] = LISTS[kind]
  const pageOf = async ({ total, totalPages, ...answer }: ListAnswer) => {
    const items = (answer[scope] ?? []).map(
      (item) => ({ ...item, category: kind, fileType: (item as { type?: string }).type }) as DriveItem,
    )
    return { total, totalPages, items: kind === 'image' ? await withPendingCorrections(items) : items }
  }
  return {
    ...driveListConfig,
    op: scope,
    fetchPage: async (page, pageSize) => {
      const answer: ListAnswer = await ask(page, pageSize, folderId)
      if (page === 1) onCovers?.(answer.thumbnailBackfill)
      return pageOf(answer)
    },
    readCopy: async (page, pageSize) => {
      const copy = await readDriveListPage<ListAnswer>(scope, page, pageSize, folderId)
      return copy ? { payload: await pageOf(copy.data), savedAt: copy.savedAt } : null
    },
  }
}

/** One response contains all web pages of a folder. */
function webPagesIn(folderId: string | null): PagedListConfig<DriveItem> {
  const pageOf = (pages: readonly DriveWebPageRecord[]) => ({
    items: pages.map(webPageItem),
    total: pages.length,
    totalPages: 1,
  })
  return {
    ...driveListConfig,
    op: 'webpages',
    fetchPage: async () => pageOf(await driveApi.listWebPages(folderId)),
    readCopy: async () => {
      const copy = await readWebPagesCopy(folderId)
      return copy ? { payload: pageOf(copy.data), savedAt: copy.savedAt } : null
    },
  }
}

/**
 * The lists that together contain all files of a folder. The photos come first, because `AllFiles` passes the first
 * list to the image viewer.
 */
export const allFileLists = (folderId: string | null): PagedListConfig<DriveItem>[] => [
  ...(['image', 'audio', 'video', 'file'] as const).map((kind) => listOf(kind, folderId)),
  // Web pages inside a folder are only shown in their own tab.
  ...(folderId === null ? [webPagesIn(null)] : []),
]

export const driveSpace: DriveSpace = {
  name: '我的网盘',
  isPrivate: false,
  canShare: true,
  listOf,
  folders: {
    ...driveApi,
    deleteFolder: async (id) => {
      const { removedFiles } = await driveApi.deleteFolder(id)
      return removedFiles > 0 ? `已删除文件夹，${removedFiles} 个文件已移入回收站` : '文件夹已删除'
    },
    afterDeletion: '其中的文件会一起删除（移入回收站，30 天内可恢复）。',
  },
  addressOf: async ({ url }) => url,
  save: ({ id, url, category }, filename) =>
    downloadDriveFile({ id, url, filename, fallbackExtension: FALLBACK_EXTENSIONS[category] ?? 'bin' }),
  moveFiles: async (items, folderId, from) => {
    const ids = items.map(({ id }) => id)
    const { moved } = await driveApi.moveFiles(ids, folderId)
    await removeFromFolderCache(from, ids)
    return `已移动 ${moved} 项`
  },
  deleteFile: ({ id }) => driveApi.deleteItem(id),
  forgetFiles: removeFromCachedLists,
  rename: async ({ id }, filename) => {
    await driveApi.renameItem(id, filename)
    return '已重命名'
  },
  get switchPrivacy() {
    const vault = vaultFiles()
    return vault && ((items: readonly DriveItem[]) => vault.moveIn(items.map(plainFileOf)))
  },
}

const plainFileOf = ({ livePhotoVideo, ...item }: DriveItem) => ({ ...item, livePhotoVideoUrl: livePhotoVideo?.url })
