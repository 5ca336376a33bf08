import type { Entry } from '@zip.js/zip.js'

/** Archives from Windows in China name their files in GBK and don't say so. */
export function zipEntryName({ filename, filenameUTF8, rawFilename }: Entry): string {
  if (filenameUTF8) return filename
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(rawFilename)
  } catch {
    return new TextDecoder('gbk').decode(rawFilename)
  }
}
