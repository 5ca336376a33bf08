import { formatClockTime, formatDateKey, formatFullDateLabel } from '@/core/text/dateTexts'

export interface ConversationRow<T> {
  message: T
  /** Set for the first message of a day, for example 2024年3月5日. */
  dayLabel?: string
  time: string
}

interface Sent {
  timeText: string
}

/**
 * Adds a date to each message whose day differs from that of the message before. If the messages aren't sorted by time,
 * a day can appear more than once.
 */
export function conversationRows<T extends Sent>(
  messages: readonly T[],
  timeOf: (message: T) => Date | string | null | undefined,
): ConversationRow<T>[] {
  let lastDay: string | undefined
  return messages.map((message) => {
    const moment = timeOf(message) ?? ''
    const day = formatDateKey(moment)
    const isNew = day !== lastDay
    lastDay = day
    const dayLabel = isNew ? formatFullDateLabel(day) || '未知日期' : undefined
    return { message, dayLabel, time: formatClockTime(moment) || message.timeText }
  })
}
