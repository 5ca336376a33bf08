import type { MediaFields } from '../media.ts'

/** A file that a round has made. */
export interface Result extends Omit<MediaFields, 'size'> {
  bytes: Uint8Array
  /** The agent's words about it. */
  summary: string
}
