import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { isHttpUrl } from '@/localdata/files/mediaCacheRules'
import { stableMediaIdentity } from '@/localdata/files/mediaIdentity'
import { notifyLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { changeQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'

/** If one of these fields refers to a private file, the whole object is about that file and is removed. */
const MARKS = [
  'fileId',
  'id',
  'token',
  'webPageToken',
  'url',
  'src',
  'thumbnailUrl',
  'originalUrl',
  'livePhotoVideoUrl',
  'posterUrl',
  'coverUrl',
]
const DEEPEST = 12

/** Removes the files from all cached responses of the server. Open lists are updated. */
export async function scrubQueryCache({ fileIds, shownAs = [] }: PrivacyChange): Promise<void> {
  const gone = new Set(fileIds)
  const signs = new Set(shownAs)
  if (!gone.size) return
  // Compares URLs without their signature, because the server changes it every day.
  const isGone = (value: unknown): boolean =>
    typeof value === 'string' &&
    value !== '' &&
    (gone.has(value) || (isHttpUrl(value) && signs.has(stableMediaIdentity(value))))

  const leave = (value: unknown, depth = 0): unknown => {
    if (isGone(value)) return undefined
    if (typeof value !== 'object' || value === null || depth > DEEPEST) return value
    if (Array.isArray(value)) {
      const left = value.map((each) => leave(each, depth + 1)).filter((each) => each !== undefined)
      return left.length === value.length && left.every((each, at) => each === value[at]) ? value : left
    }
    const fields = value as Record<string, unknown>
    if (MARKS.some((name) => isGone(fields[name]))) return undefined
    // Removes texts that consist of the private file's name, such as the preview of a group's last message. An object
    // with a `filename` keeps its texts, because it describes another file with the same name.
    const isFile = 'filename' in fields
    const left = Object.entries(fields).map(([name, each]) => {
      const isName = !isFile && typeof each === 'string' && signs.has(each)
      return [name, isName ? '' : leave(each, depth + 1)] as const
    })
    if (left.every(([name, each]) => each === fields[name])) return value
    return Object.fromEntries(left.filter(([, each]) => each !== undefined))
  }

  const changed = new Set<string>()
  await changeQueryCacheNamespace('', (payload, key) => {
    const left = leave(payload)
    if (left !== payload) changed.add(key.split(':')[0]!)
    return left
  })
  changed.forEach((namespace) => notifyLocalFirstInvalidation(namespace))
}
