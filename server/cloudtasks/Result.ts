/** A file that a round has made. */
export interface Result {
  filename: string
  mimeType: string
  type: string
  bytes: Uint8Array
  /** The agent's words about it. */
  summary: string
  width?: number
  height?: number
  duration?: number
}
