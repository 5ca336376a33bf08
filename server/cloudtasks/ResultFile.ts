import type { MediaFields } from '../media.ts'

/** A file that a round of a cloud task (the work on one request) has made. */
export interface ResultFile extends Omit<MediaFields, 'size'> {
  bytes: Uint8Array
  /** What the agent says about the file in its final message. */
  summary: string
}
