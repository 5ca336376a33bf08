/** What a picture's own bytes and the sender's photo data tell about it. */

/** Size in pixels of a PNG, GIF, WebP or JPEG; nothing for anything else. */
export function readPictureSize(bytes: Uint8Array): { width: number; height: number } | undefined {
  const data = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  try {
    if (data.toString('latin1', 1, 4) === 'PNG') return { width: data.readUInt32BE(16), height: data.readUInt32BE(20) }
    if (data.toString('latin1', 0, 3) === 'GIF') return { width: data.readUInt16LE(6), height: data.readUInt16LE(8) }
    if (data.toString('latin1', 8, 12) === 'WEBP') return readWebp(data)
    if (data.readUInt16BE(0) === 0xffd8) return readJpeg(data)
  } catch {
    // Cut short: a picture that can't be shown has no size either.
  }
  return undefined
}

function readWebp(data: Buffer) {
  const format = data.toString('latin1', 12, 16)
  if (format === 'VP8X') return { width: data.readUIntLE(24, 3) + 1, height: data.readUIntLE(27, 3) + 1 }
  if (format === 'VP8L') {
    const bits = data.readUInt32LE(21)
    return { width: (bits & 0x3fff) + 1, height: ((bits >> 14) & 0x3fff) + 1 }
  }
  return { width: data.readUInt16LE(26) & 0x3fff, height: data.readUInt16LE(28) & 0x3fff }
}

function readJpeg(data: Buffer) {
  let at = 2
  for (;;) {
    const marker = data.readUInt16BE(at)
    const isFrame = marker >= 0xffc0 && marker <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(marker)
    if (isFrame) return { width: data.readUInt16BE(at + 7), height: data.readUInt16BE(at + 5) }
    at += 2 + data.readUInt16BE(at + 2)
  }
}

const PHOTO_FIELDS = ['latitude', 'longitude', 'shotAt', 'cameraMake', 'cameraModel'] as const

export type PhotoData = Partial<Record<(typeof PHOTO_FIELDS)[number], string | number | null>>

export function readPhotoData(text: string): PhotoData {
  try {
    const sent = JSON.parse(text) as PhotoData
    return Object.fromEntries(PHOTO_FIELDS.filter((name) => sent[name] !== undefined).map((name) => [name, sent[name]]))
  } catch {
    return {}
  }
}
