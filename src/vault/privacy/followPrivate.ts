import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { db } from '@/localdata/db'
import { tellPrivacyChange } from '@/media/private/privacyChanges'
import type { PlainFile } from '@/media/private/vaultFiles'
import { purgePlaintextCaches, shownAsOf } from './purgePlaintextCaches'

/** Lists name the same files again and again. */
const known = new Set<string>()
let last: Promise<unknown> = Promise.resolve()

/** Another device has moved files into the private space: what this one keeps of them in the clear goes, too. */
export function followPrivate(fileIds: readonly string[]): Promise<unknown> {
  const news = fileIds.filter((id) => id && !known.has(id))
  news.forEach((id) => known.add(id))
  if (news.length)
    last = last
      .then(() => forget(new Set(news)))
      .catch((failure: unknown) =>
        appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) }),
      )
  return last
}

async function forget(fileIds: ReadonlySet<string>): Promise<void> {
  const files = await findCopies(fileIds)
  if (!files.length) return
  await purgePlaintextCaches(files, { mayComeBack: true })
  tellPrivacyChange({ fileIds: files.map(({ id }) => id), privacy: true, shownAs: shownAsOf(files) })
}

/** What the kept answers and conversations tell of the files: the device's pictures are found by their addresses. */
async function findCopies(fileIds: ReadonlySet<string>): Promise<PlainFile[]> {
  const found: PlainFile[] = []
  const look = (value: unknown): void => {
    if (typeof value !== 'object' || value === null) return
    if (Array.isArray(value)) return value.forEach(look)
    const { id, fileId = id, url, thumbnailUrl, filename = '' } = value as Partial<PlainFile> & { fileId?: string }
    if (fileId && fileIds.has(fileId)) found.push({ id: fileId, url, thumbnailUrl, filename, mimeType: '' })
    Object.values(value).forEach(look)
  }
  for (const table of [db.queryCache, db.chatSnapshots, db.groupSnapshots, db.noteMessages]) await table.each(look)
  const kept = await db.fileCache
    .where('fileId')
    .anyOf([...fileIds])
    .toArray()
  return [...found, ...kept.map(({ fileId = '' }) => ({ id: fileId, filename: '', mimeType: '' }))]
}
