import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { messageTimestampToDate } from '@/core/text/dateTexts'
import type { NoteMessage } from '@/services/JottingsApi'

/** The source of every jotting in the server's store of messages. */
export const JOTTING_SOURCE = 'daily_note'

/** A jotting as lists show it; some of its files may still be on their way. */
export interface Jotting extends SendingMessage {
  source?: string
  /** Sent again with the same one, the jotting is made only once. */
  clientId?: string
  /** The day that it tells of, where it was written on another. */
  date?: string
}

/** Where a jotting belongs besides the stream. */
export interface JottingPlace {
  goalId?: string
  /** The day that it tells of, where that is not today. */
  date?: string
}

/** Cards live in the same store and are no jottings. */
export const toJottings = (messages: readonly NoteMessage[]): Jotting[] =>
  (messages as unknown as Jotting[]).filter(({ card, source }) => !card && source === JOTTING_SOURCE).map(withSize)

/** A video whose size is known only when its first frame has come would push away what is being read. */
const withSize = (jotting: Jotting): Jotting => {
  const { width, height } = jotting.videoFile ?? {}
  return width && height && !jotting.width ? { ...jotting, width, height } : jotting
}

export const jottingTime = (jotting: Jotting): number => messageTimestampToDate(jotting).getTime()
