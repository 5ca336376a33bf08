import { useMemo } from 'react'
import type { ChatMessage } from '@/chat/engine/types'
import { useToday } from '@/core/activity/useToday'
import { formatDateKey, formatDayHeading, messageTimestampToDate } from '@/core/text/dateTexts'

/** The separator above the first jotting of a day. */
export const DayLine = ({ heading }: { heading: string }) => (
  <h2
    data-day-line={heading}
    className="flex items-center gap-3 pt-3 text-xs font-semibold before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border"
  >
    {heading}
  </h2>
)

/** The heading of each day, keyed by the id of the day's first jotting. */
export function useDayHeadings(messages: readonly ChatMessage[]): ReadonlyMap<string, string> {
  const today = useToday()
  return useMemo(() => {
    const headings = new Map<string, string>()
    let previous = ''
    for (const message of messages) {
      const date = messageTimestampToDate(message)
      const day = formatDateKey(date)
      if (day !== previous) headings.set(message.id, formatDayHeading(date, today))
      previous = day
    }
    return headings
  }, [messages, today])
}
