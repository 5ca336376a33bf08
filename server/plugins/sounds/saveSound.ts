import { randomUUID } from 'node:crypto'
import { mediaOf, type Media } from '../../media.ts'
import type { World } from '../../World.ts'
import { soundNamed } from './soundFiles.ts'
import { SECONDS } from './synthesis.ts'

/** Files of this type are not listed in the drive. */
const TYPE = 'sound'
/**
 * How many times the file contains the sound. Browsers pause briefly each time they repeat a file, so a longer file has
 * fewer pauses.
 */
const ROUNDS = 5
const HEADER = 44

/** Stores a sound as a file of the user, so that the music player can play it. Each sound is stored only once. */
export async function saveSound(world: World, userId: string, name: string, title: string): Promise<Media> {
  const table = mediaOf(world)
  const filename = `${title}.wav`
  const known = table.all(userId).find((file) => file.type === TYPE && file.filename === filename && !file.deletedAt)
  if (known) return known
  const bytes = repeatSound(soundNamed(name)!)
  const id = randomUUID()
  // The file is written before its record. If writing fails, there is no record, and the next call tries again.
  await world.files.write(id, bytes)
  const fields = { type: TYPE, mimeType: 'audio/wav', filename, title, artist: '循环播放', loops: true }
  return table.insert(userId, { id, ...fields, size: bytes.length, duration: SECONDS * ROUNDS })
}

function repeatSound(wav: Buffer<ArrayBuffer>): Buffer<ArrayBuffer> {
  const samples = wav.subarray(HEADER)
  const file = Buffer.concat([wav.subarray(0, HEADER), ...Array.from({ length: ROUNDS }, () => samples)])
  file.writeUInt32LE(file.length - 8, 4)
  file.writeUInt32LE(file.length - HEADER, 40)
  return file
}
