/**
 * Speech recognition and image descriptions. If no service is configured for them, the server says so and invents
 * nothing.
 */
import { ApiError } from '../http/errors.ts'
import type { Media } from '../media.ts'
import { readPieces } from '../media/mediaFiles.ts'
import { shareRunningJobs } from '../queues.ts'
import type { Bytes, Pieces } from '../storage/FileStore.ts'
import type { World } from '../World.ts'

export interface Recording {
  /** The id of the file, or of the user who speaks in a call. */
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
  /** What happens in each part of a video. */
  segments: { startSec: number; endSec: number; description: string }[]
}

export interface Senses {
  hear: (recording: Recording) => Promise<Heard>
  /** Describes a picture or a video. Without a service, the description is empty. */
  see: (media: Media) => Promise<Seen>
}

export const NOTHING_SEEN: Seen = { description: '', segments: [] }

export const NO_SENSES: Senses = {
  hear: () => Promise.reject(new ApiError(501, '这台服务器还听不懂语音', 'NOT_SET_UP')),
  // The app asks for a description of every picture that is opened. A refusal would show an error there each time.
  see: () => Promise.resolve(NOTHING_SEEN),
}

/**
 * Repeated requests for a file share one job: the app asks again after a timeout, and a long video takes much memory.
 */
const hearing = shareRunningJobs<Heard>()

/** The transcript of a recording or video. */
export const hearMedia = (world: World, { id, filename, duration }: Media): Promise<Heard> =>
  hearing(id, () => world.hear({ id, filename, seconds: duration || 6, read: () => readPieces(world, id) }))
