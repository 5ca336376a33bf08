/** Extracts the text of text files, PDFs and Word documents. */
import { Worker } from 'node:worker_threads'
import { listZipEntries } from '../../src/media/files/listZipEntries.ts'
import { readZipEntry } from '../../src/media/files/readZipEntry.ts'
import { decodeText } from '../../src/previews/documents/decodeText.ts'
import type { Media } from '../media.ts'
import { createQueue, createQueuePerUser } from '../queues.ts'
import { decodeEntities } from '../services/textOfPage.ts'
import type { Bytes } from '../storage/FileStore.ts'
import type { World } from '../World.ts'

const READABLE = /^text\/|\.(?:txt|md|markdown|csv|tsv|json|log|xml|ya?ml|html?|srt|pdf|docx)$/i
const MAX_BYTES = 10 * 1024 * 1024
/** A model is never given more text than this, so later pages of a PDF are not read. */
const MAX_CHARACTERS = 20_000

export const isReadable = ({ filename, mimeType, size }: Pick<Media, 'filename' | 'mimeType' | 'size'>): boolean =>
  size <= MAX_BYTES && [mimeType, filename].some((name) => READABLE.test(name))

/** Returns an empty text for a file that has none, such as a scanned page, or can't be opened. */
export async function readDocument(
  world: World,
  { userId, id, filename }: Pick<Media, 'userId' | 'id' | 'filename'>,
): Promise<string> {
  const bytes = (await world.files.read(id)) ?? new Uint8Array()
  try {
    if (/\.pdf$/i.test(filename)) return await readPdf(userId, bytes)
    return /\.docx$/i.test(filename) ? await readWord(bytes) : decodeText(bytes)
  } catch {
    return ''
  }
}

const READER = new URL('pdfThread.mjs', import.meta.url)
const TIMEOUT_MS = 20_000
const MAX_MEMORY_MB = 512
const WATCHED_EACH_MS = 100

const inTurn = createQueue()
const inTurnOfUser = createQueuePerUser()
/**
 * One PDF at a time, because each takes some 20 MB. Users take turns, so a user who sends a hundred doesn't delay the
 * others.
 */
const readPdf = (userId: string, data: Bytes) => inTurnOfUser(userId, () => inTurn(() => readInThread(data)))

/**
 * Reads the PDF in a thread of its own: a small PDF may contain so much that reading it would block or crash the
 * server.
 */
function readInThread(data: Bytes): Promise<string> {
  const resourceLimits = { maxOldGenerationSizeMb: MAX_MEMORY_MB }
  const options = { workerData: { data, MAX_CHARACTERS }, execArgv: [], resourceLimits }
  const reader = new Worker(READER, options)
  const timer = setTimeout(() => void reader.terminate(), TIMEOUT_MS)
  // `resourceLimits` doesn't cover decompressed data, and two megabytes may become gigabytes. So the memory of the
  // whole process is watched, too.
  const most = process.memoryUsage.rss() + MAX_MEMORY_MB * 1024 * 1024
  const watch = setInterval(() => {
    if (process.memoryUsage.rss() > most) void reader.terminate()
  }, WATCHED_EACH_MS)
  return new Promise((resolve, reject) => {
    reader.once('message', resolve).once('error', reject).once('exit', reject)
  }).finally(() => {
    clearTimeout(timer)
    clearInterval(watch)
    void reader.terminate()
  }) as Promise<string>
}

async function readWord(bytes: Bytes): Promise<string> {
  const entries = await listZipEntries(new Blob([bytes]))
  const body = entries.find(({ filename }) => filename === 'word/document.xml')
  if (!body || body.directory) return ''
  const xml = await (await readZipEntry(body, { bytesLeft: MAX_BYTES })).text()
  return decodeEntities(xml.replace(/<\/w:p>|<w:br\/>/g, '\n').replace(/<[^<>]+>/g, '')).trim()
}
