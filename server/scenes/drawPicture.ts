/** Draws a small picture of a sunset over the sea, as PNG. */
import { crc32, deflateSync } from 'node:zlib'

export const drawPicture = (width = 480, height = 320): Uint8Array<ArrayBuffer> => paint(width, height, colourAt)

/** `colour` gets a position in the picture, x and y from 0 to 1, and returns red, green and blue. */
export function paint(width: number, height: number, colour: typeof colourAt): Uint8Array<ArrayBuffer> {
  const rows = Buffer.alloc((width * 3 + 1) * height)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) rows.set(colour(x / width, y / height), y * (width * 3 + 1) + 1 + x * 3)
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 2], 8) // eight bits each of red, green and blue
  const signature = Buffer.from('89504e470d0a1a0a', 'hex')
  const end = chunk('IEND', Buffer.alloc(0))
  return new Uint8Array(Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), end]))
}

function colourAt(x: number, y: number): number[] {
  const isSun = Math.hypot((x - 0.5) * 1.5, y - 0.55) < 0.13 && y < 0.6
  if (isSun) return [255, 214, 150]
  if (y < 0.6) return [120 + 130 * y, 110 + 90 * y, 190 - 40 * y]
  const glimmer = Math.sin(y * 160 + x * 9) * 10
  return [92 + glimmer, 112 + glimmer, 168 + glimmer]
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const sum = Buffer.alloc(4)
  sum.writeUInt32BE(crc32(body) >>> 0)
  return Buffer.concat([length, body, sum])
}
