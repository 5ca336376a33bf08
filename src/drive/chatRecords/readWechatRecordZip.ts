import type { FileEntry } from '@zip.js/zip.js'
import { listZipEntries } from '@/media/files/listZipEntries'
import { readZipEntry, type UnpackAllowance } from '@/media/files/readZipEntry'
import { zipEntryName } from '@/media/files/zipEntryName'
import { decodeWechatRecordText } from './WechatChatRecordText'

export interface ZipFile {
  path: string
  entry: FileEntry
}

export interface WechatRecordZip {
  /** Text of the conversation. Null if the archive contains none. */
  text: string | null
  txtPath: string
  /** All files, by their path in the archive. */
  files: Map<string, ZipFile>
  /** All files except the text, by file name without folders. */
  media: Map<string, ZipFile>
}

/** Replaces backslashes and removes a leading `./` or `/`. */
const normalizeZipPath = (path: string): string =>
  path
    .replace(/\\/g, '/')
    .replace(/^(?:\.\/)+/, '')
    .replace(/^\//, '')

export const zipBaseName = (path: string): string => normalizeZipPath(path).split('/').pop()!

const depth = (path: string): number => normalizeZipPath(path).split('/').length

function chooseText(files: readonly ZipFile[]): ZipFile | undefined {
  const texts = files.filter(({ path }) => /\.txt$/i.test(path))
  const exact = texts.filter(({ path }) => zipBaseName(path) === '聊天记录.txt')
  const alike = texts.filter(({ path }) => /聊天记录|文字|记录/.test(zipBaseName(path)))
  return (exact.length ? exact : alike).sort((a, b) => depth(a.path) - depth(b.path) || a.path.localeCompare(b.path))[0]
}

/** Lists the archive. Only the conversation's text is unpacked. */
export async function readWechatRecordZip(file: Blob, allowance: UnpackAllowance): Promise<WechatRecordZip> {
  const found = (await listZipEntries(file)).flatMap((entry) =>
    entry.directory ? [] : { path: zipEntryName(entry), entry },
  )
  const chosen = chooseText(found)
  const text =
    chosen && decodeWechatRecordText(new Uint8Array(await (await readZipEntry(chosen.entry, allowance)).arrayBuffer()))
  const files = new Map<string, ZipFile>()
  const media = new Map<string, ZipFile>()
  for (const each of found) {
    const [path, name] = [normalizeZipPath(each.path), zipBaseName(each.path)]
    if (!files.has(path)) files.set(path, each)
    if (each !== chosen && name && !media.has(name)) media.set(name, each)
  }
  return { text: text ?? null, txtPath: chosen?.path ?? '', files, media }
}

/** Finds the file that a line of the conversation mentions. */
export function resolveWechatMediaEntry({ files, media }: WechatRecordZip, filename: string): ZipFile | undefined {
  const path = normalizeZipPath(filename.trim())
  return path ? (files.get(path) ?? media.get(zipBaseName(path))) : undefined
}
