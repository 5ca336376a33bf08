import { takeOutOfLists } from '@/media/album/albumImagesApi'
import { hasExpired } from '@/media/album/useAlbumPhotos'
import { vaultFiles } from '@/media/private/vaultFiles'
import { downloadDriveFile } from '@/media/saving/downloadDriveFile'
import { driveApi, readDriveListPage, type DriveItem, type DriveVideoPage } from '@/services/driveApi'
import { takeOutOfFolder } from '@/services/driveCache'
import type { DriveSpace, MediaCategory } from '../files/DriveSpace'

interface ListAnswer extends Pick<DriveVideoPage, 'total' | 'totalPages' | 'thumbnailBackfill'> {
  images?: object[]
  audios?: object[]
  videos?: object[]
}

const LISTS = {
  image: ['images', driveApi.listImages],
  audio: ['audios', driveApi.listAudios],
  video: ['videos', driveApi.listVideos],
} as const

const FALLBACK_EXTENSIONS = { image: 'jpg', audio: 'bin', video: 'mp4' }

/** Every answer signs its addresses anew. */
const signed = ['url', 'thumbnailUrl', 'livePhotoVideo', 'updatedAt'] as const

/**
 * What is the same but for its addresses stays the very same item, so that nothing is drawn or loaded again. Addresses
 * that ran out are replaced.
 */
function renew(shown: DriveItem, fresh: DriveItem): DriveItem {
  if (hasExpired(shown.url)) return fresh
  const bare = (item: DriveItem) =>
    JSON.stringify({ ...item, ...Object.fromEntries(signed.map((name) => [name, !!item[name as 'url']])) })
  if (bare(shown) === bare(fresh)) return shown
  return { ...fresh, url: shown.url, thumbnailUrl: shown.thumbnailUrl ?? fresh.thumbnailUrl }
}

const listOf: DriveSpace['listOf'] = (category, folderId, onCovers) => {
  const [scope, ask] = LISTS[category]
  const pageOf = ({ total, totalPages, ...answer }: ListAnswer) => ({
    total,
    totalPages,
    items: (answer[scope] ?? []).map((item) => ({ ...item, category }) as DriveItem),
  })
  return {
    domain: 'drive',
    op: scope,
    pageSize: 16,
    isLive: true,
    getId: ({ id }) => id,
    renew,
    fetchPage: async (page, pageSize) => {
      const answer: ListAnswer = await ask(page, pageSize, folderId)
      if (page === 1) onCovers?.(answer.thumbnailBackfill)
      return pageOf(answer)
    },
    readCopy: async (page, pageSize) => {
      const copy = await readDriveListPage<ListAnswer>(scope, page, pageSize, folderId)
      return copy ? { payload: pageOf(copy.data), savedAt: copy.savedAt } : null
    },
  }
}

/** The user's drive. */
export const driveSpace: DriveSpace = {
  name: '我的网盘',
  isPrivate: false,
  canShare: true,
  listOf,
  folders: driveApi,
  addressOf: async ({ url }) => url,
  save: ({ id, url, category }, filename) =>
    downloadDriveFile({
      id,
      url,
      filename,
      fallbackExtension: FALLBACK_EXTENSIONS[category as MediaCategory] ?? 'bin',
    }),
  moveFiles: async (ids, folderId, from) => {
    await driveApi.moveFiles(ids, folderId)
    await takeOutOfFolder(from, ids)
  },
  deleteFile: ({ id }) => driveApi.deleteItem(id),
  forgetFiles: takeOutOfLists,
  rename: driveApi.renameItem,
  get switchPrivacy() {
    const vault = vaultFiles()
    return vault && ((items: readonly DriveItem[]) => vault.moveIn(items.map(plainFileOf)))
  },
}

const plainFileOf = ({ livePhotoVideo, ...item }: DriveItem) => ({ ...item, livePhotoVideoUrl: livePhotoVideo?.url })
