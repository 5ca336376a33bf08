import type { MediaFields } from '../media.ts'

/** A file that a cloud task has made. */
export interface ResultFile extends Omit<MediaFields, 'size'> {
  bytes: Uint8Array
  /** What the agent says about the file in its final message. */
  summary: string
}
