/** The words in a file: a text, a PDF or a Word document. */
import { listZipEntries } from '../src/media/files/listZipEntries.ts'
import { readZipEntry } from '../src/media/files/readZipEntry.ts'
import { decodeText } from '../src/previews/documents/decodeText.ts'
import type { Media } from './media.ts'
import type { Bytes } from './storage/FileStore.ts'
import type { World } from './World.ts'

const READABLE = /^text\/|\.(?:txt|md|markdown|csv|tsv|json|log|xml|ya?ml|html?|srt|pdf|docx)$/i
const MOST_BYTES = 10 * 1024 * 1024
/** Longer than any model is told: the pages after them are not opened. */
const MOST_LETTERS = 20_000

export const isReadable = ({ filename, mimeType, size }: Pick<Media, 'filename' | 'mimeType' | 'size'>): boolean =>
  size <= MOST_BYTES && [mimeType, filename].some((name) => READABLE.test(name))

/** Nothing where it has no words, as a scanned page, or can't be opened. */
export async function readDocument(world: World, id: string, filename: string): Promise<string> {
  const bytes = (await world.files.read(id)) ?? new Uint8Array()
  const read = /\.pdf$/i.test(filename) ? readPdf : /\.docx$/i.test(filename) ? readWord : decodeText
  try {
    return await read(bytes)
  } catch {
    return ''
  }
}

/** The reader of PDFs needs it, and Node 20 hasn't got it. */
function withResolvers() {
  let settle: unknown[] = []
  const promise = new Promise((...both) => (settle = both))
  const [resolve, reject] = settle
  return { promise, resolve, reject }
}

async function readPdf(data: Bytes): Promise<string> {
  if (!('withResolvers' in Promise)) Object.assign(Promise, { withResolvers })
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const cMapUrl = 'node_modules/pdfjs-dist/cmaps/'
  const task = getDocument({ data, cMapUrl, cMapPacked: true, verbosity: VerbosityLevel.ERRORS })
  try {
    const pdf = await task.promise
    let text = ''
    for (let number = 1; number <= pdf.numPages && text.length < MOST_LETTERS; number++) {
      const { items } = await (await pdf.getPage(number)).getTextContent()
      text += `${items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('')}\n`
    }
    return text.trim()
  } finally {
    await task.destroy()
  }
}

async function readWord(bytes: Bytes): Promise<string> {
  const entries = await listZipEntries(new Blob([bytes]))
  const body = entries.find(({ filename }) => filename === 'word/document.xml')
  if (!body || body.directory) return ''
  const xml = await (await readZipEntry(body, { bytesLeft: MOST_BYTES })).text()
  return xml
    .replace(/<\/w:p>|<w:br\/>/g, '\n')
    .replace(/<[^>]+>/g, '')
    .trim()
}
