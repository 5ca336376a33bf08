/** A multiple of three, so that the pieces can be joined without padding between them. */
const PIECE_BYTES = 3 * 64 * 1024

/** Converts in pieces, because a whole video at once would block the page. */
export async function blobToBase64(bytes: Blob): Promise<string> {
  const pieces: string[] = []
  for (let start = 0; start < bytes.size; start += PIECE_BYTES) {
    pieces.push(bytesToBase64(new Uint8Array(await bytes.slice(start, start + PIECE_BYTES).arrayBuffer())))
  }
  return pieces.join('')
}

/** Uses a loop, because `Uint8Array.from` is many times slower for a video. */
export function base64ToBytes(data: string): Uint8Array<ArrayBuffer> {
  const text = atob(data)
  const bytes = new Uint8Array(text.length)
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at)
  return bytes
}

/** For bytes that are already in memory. For a file use `blobToBase64`. */
export function bytesToBase64(bytes: Uint8Array): string {
  let text = ''
  // In pieces, because the number of arguments in one call is limited.
  for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192))
  return btoa(text)
}
