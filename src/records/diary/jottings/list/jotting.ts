import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { messageTimestampToDate } from '@/core/text/dateTexts'
import type { NoteMessage } from '@/services/JottingsApi'

/** The `source` by which the server marks jottings among all messages. */
export const JOTTING_SOURCE = 'daily_note'

/** A jotting (随记, a quick note) as lists show it. Its files may still be uploading. */
export interface Jotting extends SendingMessage {
  source?: string
  /** Stays the same when the jotting is sent again, so that the server creates it only once. */
  clientId?: string
  /** The day that the jotting is about, if it was written on another day. */
  date?: string
}

/** The goal or the day to which a jotting belongs. It is also in the list of all jottings. */
export interface JottingPlace {
  goalId?: string
  /** The day that the jotting is about, if that is not today. */
  date?: string
}

/** Leaves out cards and other messages, which the server keeps in the same list. */
export const toJottings = (messages: readonly NoteMessage[]): Jotting[] =>
  (messages as unknown as Jotting[]).filter(({ card, source }) => !card && source === JOTTING_SOURCE).map(withSize)

/**
 * Copies the size of the video from its file, so that the row has the right height before the first frame has loaded.
 */
const withSize = (jotting: Jotting): Jotting => {
  const { width, height } = jotting.videoFile ?? {}
  return width && height && !jotting.width ? { ...jotting, width, height } : jotting
}

export const jottingTime = (jotting: Jotting): number => messageTimestampToDate(jotting).getTime()
