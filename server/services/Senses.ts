/** What this server hears and sees. What no service does for it is refused in plain words: it makes nothing up. */
import { Refusal } from '../http/refusals.ts'
import type { Media } from '../media.ts'
import { readPieces } from '../media/mediaFiles.ts'
import { shareRunningJobs } from '../queues.ts'
import type { Bytes, Pieces } from '../storage/FileStore.ts'
import type { World } from '../World.ts'

export interface Recording {
  /** Of the file, or of whoever speaks in a call. */
  id: string
  filename: string
  seconds: number
  read: () => Promise<Bytes | Pieces>
}
export interface Heard {
  text: string
  /** When each sentence is said. */
  segments: { startMs: number; endMs: number; text: string }[]
}
export interface Seen {
  description: string
  /** What happens in a video, from when to when. */
  segments: { startSec: number; endSec: number; description: string }[]
}

export interface Senses {
  hear: (recording: Recording) => Promise<Heard>
  /** What a picture or a video shows; nothing where nobody can tell. */
  see: (media: Media) => Promise<Seen>
}

export const NOTHING_SEEN: Seen = { description: '', segments: [] }

export const NO_SENSES: Senses = {
  hear: () => Promise.reject(new Refusal(501, '这台服务器还听不懂语音', 'NOT_SET_UP')),
  // Each picture that is looked at asks by itself: a refusal would be a failure in place of its description.
  see: () => Promise.resolve(NOTHING_SEEN),
}

/** A film may fill much of the memory, and a device asks again when it has waited for long. */
const hearing = shareRunningJobs<Heard>()

/** The words in a recording or a video of the user's. */
export const hearMedia = (world: World, { id, filename, duration }: Media): Promise<Heard> =>
  hearing(id, () => world.hear({ id, filename, seconds: duration || 6, read: () => readPieces(world, id) }))
