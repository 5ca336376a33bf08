/*
 * Opens a shared archive, picks the one text file that holds the conversation, and decodes it.
 * Only that file is unpacked here. The others stay as entries, indexed by bare file name, and the
 * allowance is returned along with them for unpacking them later.
 */
import { configure, ZipReader, BlobReader, type FileEntry } from '@zip.js/zip.js'
import { readZipEntry, type UnpackAllowance } from '@/media/files/readZipEntry'
import { decodeWechatRecordText } from './WechatChatRecordText'

// Applies to zip.js as a whole as soon as this module is imported: unpacking runs without web
// workers.
configure({ useWebWorkers: false })

export interface ShareZip {
  /** Of the conversation, when there is any. */
  text: string | null
  /**
   * Spelled as in the archive, not normalized. Empty if no text was chosen.
   */
  txtPath: string
  /** Everything else, by its name without folders. */
  media: Map<string, FileEntry>
  entries: FileEntry[]
  allowance: UnpackAllowance
}

/** The place in the archive, whichever way its slashes lean. */
export const normalizeZipPath = (path: string): string =>
  path
    .replace(/\\/g, '/')
    .replace(/^(?:\.\/)+/, '')
    .replace(/^\//, '')

export const zipBaseName = (path: string): string => normalizeZipPath(path).split('/').pop()!

const depth = (path: string): number => normalizeZipPath(path).split('/').length

function chooseText(entries: readonly FileEntry[]): FileEntry | undefined {
  const texts = entries.filter(({ filename }) => /\.txt$/i.test(filename))
  const exact = texts.filter(({ filename }) => zipBaseName(filename) === '聊天记录.txt')
  const alike = texts.filter(({ filename }) => /聊天记录|文字|记录/.test(zipBaseName(filename)))
  // Similar names count only if no file has the exact name. The file nearest the root wins, then
  // the alphabetical order of paths: `聊天记录.txt` has depth 1 and beats `a/聊天记录.txt` with depth 2.
  return (exact.length ? exact : alike).sort(
    (a, b) => depth(a.filename) - depth(b.filename) || a.filename.localeCompare(b.filename),
  )[0]
}

export async function readShareZip(file: Blob, allowance: UnpackAllowance): Promise<ShareZip> {
  const all = await new ZipReader(new BlobReader(file), { strictness: 'tolerant' }).getEntries()
  const entries = all.filter((entry): entry is FileEntry => !entry.directory)
  const chosen = chooseText(entries)
  const text =
    chosen && decodeWechatRecordText(new Uint8Array(await (await readZipEntry(chosen, allowance)).arrayBuffer()))
  const media = new Map<string, FileEntry>()
  for (const entry of entries) {
    const name = zipBaseName(entry.filename)
    // If two folders contain the same file name, the first entry wins. The other is still found in
    // `entries`.
    if (entry !== chosen && name && !media.has(name)) media.set(name, entry)
  }
  return { text: text ?? null, txtPath: chosen?.filename ?? '', media, entries, allowance }
}
