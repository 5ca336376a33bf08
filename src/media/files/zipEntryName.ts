import type { Entry } from '@zip.js/zip.js'

/**
 * Archives made on Chinese Windows have file names in GBK, but don't say so. So a name that isn't valid UTF-8 is read
 * as GBK.
 */
export function zipEntryName({ filename, filenameUTF8, rawFilename }: Entry): string {
  if (filenameUTF8) return filename
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(rawFilename)
  } catch {
    return new TextDecoder('gbk').decode(rawFilename)
  }
}
