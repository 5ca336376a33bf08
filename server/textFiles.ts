/** Files that can be read as they are. */
import { decodeText } from '../src/previews/documents/decodeText.ts'
import type { Media } from './media.ts'
import type { World } from './World.ts'

/**
 * The first branch matches the start of a MIME type such as text/plain, the second the end of a
 * filename such as notes.MD.
 */
const TEXT = /^text\/|\.(?:txt|md|markdown|csv|tsv|json|log|xml|ya?ml|html?|srt)$/i
const MOST_BYTES = 10 * 1024 * 1024

export const isText = ({ filename, mimeType, size }: Pick<Media, 'filename' | 'mimeType' | 'size'>): boolean =>
  size <= MOST_BYTES && [mimeType, filename].some((name) => TEXT.test(name))

/**
 * If the read yields null or undefined, the result is the decoding of zero bytes.
 */
export const readText = async (world: World, id: string): Promise<string> =>
  decodeText((await world.files.read(id)) ?? new Uint8Array())
