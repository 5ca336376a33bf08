/** A multiple of three, so that the pieces join without padding in between. */
const PIECE_BYTES = 3 * 64 * 1024

/** In pieces: a whole video at once would hold up the page. */
export async function blobToBase64(bytes: Blob): Promise<string> {
  const pieces: string[] = []
  for (let start = 0; start < bytes.size; start += PIECE_BYTES) {
    pieces.push(bytesToBase64(new Uint8Array(await bytes.slice(start, start + PIECE_BYTES).arrayBuffer())))
  }
  return pieces.join('')
}

/** By hand: `Uint8Array.from` takes many times as long for a video. */
export function base64ToBytes(data: string): Uint8Array<ArrayBuffer> {
  const text = atob(data)
  const bytes = new Uint8Array(text.length)
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at)
  return bytes
}

/** For what is in memory anyway. */
export function bytesToBase64(bytes: Uint8Array): string {
  let text = ''
  // Many more would not fit into the arguments of one call.
  for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192))
  return btoa(text)
}
