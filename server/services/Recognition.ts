/**
 * Speech recognition and image descriptions. If no service is configured for them, the server says so and invents
 * nothing.
 */
import { ApiError } from '../http/errors.ts'
import type { Media } from '../media.ts'
import { readChunks } from '../media/mediaFiles.ts'
import { shareRunningJobs } from '../queues.ts'
import type { Bytes, Chunks } from '../storage/FileStore.ts'
import type { World } from '../World.ts'

export interface Recording {
  /** The id of the file, or of the user who speaks in a call. */
  id: string
  filename: string
  seconds: number
  read: () => Promise<Bytes | Chunks>
}
export interface Transcript {
  text: string
  /** When each sentence is said. */
  segments: { startMs: number; endMs: number; text: string }[]
}
export interface ImageDescription {
  description: string
  /** What happens in each part of a video. */
  segments: { startSec: number; endSec: number; description: string }[]
}

export interface Recognition {
  transcribe: (recording: Recording) => Promise<Transcript>
  /** Describes a picture or a video. Without a service, the description is empty. */
  describeImage: (media: Media) => Promise<ImageDescription>
}

export const NO_DESCRIPTION: ImageDescription = { description: '', segments: [] }

export const NO_RECOGNITION: Recognition = {
  transcribe: () => Promise.reject(new ApiError(501, '这台服务器还听不懂语音', 'NOT_SET_UP')),
  // The app asks for a description of every picture that is opened. A refusal would show an error there each time.
  describeImage: () => Promise.resolve(NO_DESCRIPTION),
}

/**
 * Repeated requests for a file share one job: the app asks again after a timeout, and a long video takes much memory.
 */
const transcriptions = shareRunningJobs<Transcript>()

/** The transcript of a recording or video. */
export const transcribeMedia = (world: World, { id, filename, duration }: Media): Promise<Transcript> =>
  transcriptions(id, () =>
    world.transcribe({ id, filename, seconds: duration || 6, read: () => readChunks(world, id) }),
  )
