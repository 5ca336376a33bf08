import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { db } from '@/localdata/db'
import { isHttpUrl } from '@/localdata/files/mediaCacheRules'
import { stableMediaIdentity } from '@/localdata/files/mediaIdentity'
import type { PlainFile } from '@/media/private/vaultFiles'
import { ossVideoFrameUrl } from '@/media/video/ossVideoFrameUrl'
import { findKeptPictures } from './keptPictures'

/** A file, or a web page, with all that this device may know it by. */
export interface TracedFile {
  id: string
  /** An uploaded page is a file and a web page, and either may have been made private. */
  ids: string[]
  names: string[]
  urls: string[]
  /** This device can still name it or show it. An id alone tells nothing. */
  isKept: boolean
}

type Mention = Partial<PlainFile> & {
  fileId?: string
  livePhotoVideo?: { url?: string } | null
  webPage?: { token: string } | null
}

const idsOf = ({ id, fileId = id, webPageToken, webPage }: Mention) => [fileId, webPageToken ?? webPage?.token]

/** The copy of a photo that lists show. */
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
 * Looks through the kept answers, conversations and records. A viewer may know no more of a file than its picture, and
 * each answer of the server signs the address anew.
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
    for (const { fileId } of await findKeptPictures([...mentions.keys()])) cached.add(fileId)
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

/** What conversations, lists and other tabs must know to hide the files. */
export const privacyChangeOf = (files: readonly TracedFile[]): PrivacyChange => ({
  fileIds: files.flatMap(({ ids }) => ids),
  privacy: true,
  shownAs: files.flatMap(({ names, urls }) => [...names, ...new Set(urls.map((url) => stableMediaIdentity(url)))]),
})
