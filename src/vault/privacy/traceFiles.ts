import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { db } from '@/localdata/db'
import { isHttpUrl } from '@/localdata/files/mediaCacheRules'
import { stableMediaIdentity } from '@/localdata/files/mediaIdentity'
import type { PlainFile } from '@/media/private/vaultFiles'
import { ossVideoFrameUrl } from '@/media/video/ossVideoFrameUrl'
import { findCachedPictures } from './cachedPictures'

/** A file or web page, with everything that may refer to it on this device. */
export interface TracedFile {
  id: string
  /** An uploaded web page has two ids: the token of the page and the id of its HTML file. */
  ids: string[]
  names: string[]
  urls: string[]
  /** This device still has the file's name, URL or content, and not only its id. */
  isKept: boolean
}

type Mention = Partial<PlainFile> & {
  fileId?: string
  livePhotoVideo?: { url?: string } | null
  webPage?: { token: string } | null
}

const idsOf = ({ id, fileId = id, webPageToken, webPage }: Mention) => [fileId, webPageToken ?? webPage?.token]

/** The URL of the smaller picture that lists show. */
const smallUrlOf = (url: string) => `${url}${url.includes('?') ? '&' : '?'}x-oss-process=image/resize,w_800`

const addressesOf = ({ url, thumbnailUrl, livePhotoVideoUrl, livePhotoVideo }: Mention): unknown[] => [
  ...(url ? [url, ossVideoFrameUrl(url), smallUrlOf(url)] : []),
  thumbnailUrl,
  livePhotoVideoUrl,
  livePhotoVideo?.url,
]

const textsOf = (values: unknown[]): string[] => [
  ...new Set(values.filter((value): value is string => typeof value === 'string' && value !== '')),
]

/**
 * Searches the data on this device for the names and URLs of the files, because the caller may know only their ids.
 */
export async function traceFiles(files: readonly (Partial<PlainFile> & { id: string })[]): Promise<TracedFile[]> {
  const mentions = new Map(files.map((file): [string, Mention[]] => [file.id, [file]]))
  const cached = new Set<string | undefined>()
  const look = (value: unknown): void => {
    if (typeof value !== 'object' || value === null) return
    for (const id of idsOf(value)) mentions.get(id ?? '')?.push(value)
    Object.values(value).forEach(look)
  }
  try {
    for (const table of [db.queryCache, db.chatSnapshots, db.groupSnapshots, db.noteMessages, db.diaries])
      await table.each(look)
    await db.fileCache
      .where('fileId')
      .anyOf([...mentions.keys()])
      .each(({ fileId }) => cached.add(fileId))
    for (const { fileId } of await findCachedPictures([...mentions.keys()])) cached.add(fileId)
  } catch (failure) {
    appLogger.warn('[PrivacyPurge] 查找本机副本失败（忽略）', { error: failureText(failure) })
  }
  return files.map(({ id }) => {
    const found = mentions.get(id)!
    const names = textsOf(found.map(({ filename }) => filename))
    const urls = textsOf(found.flatMap(addressesOf)).filter(isHttpUrl)
    const isKept = names.length > 0 || urls.length > 0 || cached.has(id)
    return { id, ids: textsOf(found.flatMap(idsOf)), names, urls, isKept }
  })
}

/** The event that tells conversations, lists and other tabs to hide the files. */
export const privacyChangeOf = (files: readonly TracedFile[]): PrivacyChange => ({
  fileIds: files.flatMap(({ ids }) => ids),
  privacy: true,
  shownAs: files.flatMap(({ names, urls }) => [...names, ...new Set(urls.map((url) => stableMediaIdentity(url)))]),
})
