import { Directory } from '@capacitor/filesystem'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { blobToBase64 } from '@/core/text/base64'

/**
 * Caches previewed files, so that they open again without a request. Private files are never cached, and the cache is
 * emptied when the session ends. On a phone the files are in the system's cache folder, otherwise in memory.
 */

const FOLDER = 'preview-cache'
const directory = Directory.Cache
const MAX_DEVICE_BYTES = 200 * 1024 * 1024
const MAX_MEMORY_BYTES = 64 * 1024 * 1024
const DECODE_SLICE = 2 * 1024 * 1024

const fileNameOf = (fileId: string): string => `${encodeURIComponent(fileId)}.bin`
const pathOf = (name: string): string => `${FOLDER}/${name}`

/** The files that are cached in memory, in the order of their last use. */
const memory = new Map<string, Blob>()
/** Increased by every removal. Files that were requested before a removal aren't cached after it. */
let removals = 0

export async function readPreviewCache(fileId: string): Promise<Blob | undefined> {
  if (!isNativeApp()) {
    const known = memory.get(fileId)
    if (known) remember(fileId, known)
    return known
  }
  try {
    const { data } = await nativePlugins.filesystem.readFile({ path: pathOf(fileNameOf(fileId)), directory })
    return typeof data === 'string' ? await decodeBase64ToBlob(data) : data
  } catch {
    return undefined
  }
}

/** Fetches a file and caches it, unless cached files were removed in the meantime. */
export async function fetchIntoPreviewCache(fileId: string, fetchContent: () => Promise<Blob>): Promise<Blob> {
  const before = removals
  const content = await fetchContent()
  if (before === removals) void writePreviewCache(fileId, content)
  return content
}

async function writePreviewCache(fileId: string, content: Blob): Promise<void> {
  const before = removals
  try {
    if (!isNativeApp()) {
      remember(fileId, content)
      return
    }
    const { filesystem } = nativePlugins
    const data = await blobToBase64(content)
    const fresh = pathOf(`${fileNameOf(fileId)}.new`)
    await filesystem.writeFile({ path: fresh, directory, data, recursive: true })
    // The file gets its final name when it is complete, because the app may be closed during the write.
    if (before === removals) await filesystem.rename({ from: fresh, to: pathOf(fileNameOf(fileId)), directory })
    else await filesystem.deleteFile({ path: fresh, directory })
    await keepWithinBudget()
  } catch (failure) {
    appLogger.warn('[FileMessage] write preview cache failed', { fileId, error: failureText(failure) })
  }
}

/** Removes files from the cache, such as those that became private. Without `fileIds`, removes all of them. */
export async function dropPreviews(fileIds?: readonly string[]): Promise<void> {
  removals += 1
  if (fileIds) fileIds.forEach((id) => memory.delete(id))
  else memory.clear()
  if (!isNativeApp()) return
  const { filesystem } = nativePlugins
  const drop = fileIds
    ? fileIds.map((id) => filesystem.deleteFile({ path: pathOf(fileNameOf(id)), directory }))
    : [filesystem.rmdir({ path: FOLDER, directory, recursive: true })]
  await Promise.allSettled(drop)
}

function remember(fileId: string, content: Blob): void {
  memory.delete(fileId)
  memory.set(fileId, content)
  let total = [...memory.values()].reduce((sum, { size }) => sum + size, 0)
  for (const [id, { size }] of memory) {
    if (total <= MAX_MEMORY_BYTES) break
    memory.delete(id)
    total -= size
  }
}

async function keepWithinBudget(): Promise<void> {
  const { filesystem } = nativePlugins
  const { files } = await filesystem.readdir({ path: FOLDER, directory })
  const oldest = files.sort((one, other) => one.mtime - other.mtime)
  let total = files.reduce((sum, { size }) => sum + size, 0)
  for (const { name, size } of oldest) {
    if (total <= MAX_DEVICE_BYTES) break
    await filesystem.deleteFile({ path: pathOf(name), directory })
    total -= size
  }
}

const nextTask = (): Promise<void> => new Promise((done) => setTimeout(done))

/** Decodes a file in slices, because a large one decoded at once would freeze the screen. */
async function decodeBase64ToBlob(data: string): Promise<Blob> {
  await nextTask()
  const text = atob(data)
  const bytes = new Uint8Array(text.length)
  for (let start = 0; start < text.length; start += DECODE_SLICE) {
    const end = Math.min(start + DECODE_SLICE, text.length)
    for (let at = start; at < end; at += 1) bytes[at] = text.charCodeAt(at)
    await nextTask()
  }
  return new Blob([bytes], { type: 'application/octet-stream' })
}
