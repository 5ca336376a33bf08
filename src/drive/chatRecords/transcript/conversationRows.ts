import { formatClockTime, formatDateKey, formatFullDateLabel } from '@/core/text/dateTexts'

export interface ConversationRow<T> {
  message: T
  /** 2024年3月5日, over the first message of a day. */
  dayLabel?: string
  time: string
}

interface Sent {
  timeText: string
}

/** Where another day than the message before begins, its date stands. Days that come again are named again. */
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
