/** A multiple of three, so that the pieces join without padding in between. */
const PIECE_BYTES = 3 * 64 * 1024

/** In pieces: a whole video at once would hold up the page. */
export async function blobToBase64(bytes: Blob): Promise<string> {
  const pieces: string[] = []
  for (let start = 0; start < bytes.size; start += PIECE_BYTES) {
    const piece = new Uint8Array(await bytes.slice(start, start + PIECE_BYTES).arrayBuffer())
    let text = ''
    for (let at = 0; at < piece.length; at += 8192) text += String.fromCharCode(...piece.subarray(at, at + 8192))
    pieces.push(btoa(text))
  }
  return pieces.join('')
}

export const base64ToBytes = (data: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(data), (character) => character.charCodeAt(0))

/** For keys and other short bytes. */
export const bytesToBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes))
