import { useEffect, useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { toLocalDateKey } from '@/core/text/dateTexts'

const LAST_OPEN_KEY = 'assistant-last-open-date'

const isFirstOpening = (): boolean => keyValueStore.read(LAST_OPEN_KEY) !== toLocalDateKey()

/**
 * Returns three days. `today` is the current day. After midnight it is updated when the user comes back to the home
 * page or a message is added. `openedOn` is the day on which the page was mounted. `openingDay` is set when the page is
 * opened for the first time on a day: the chat then starts at the beginning of that day.
 */
export function useHomeDay({ isVisible, messageCount }: { isVisible: boolean; messageCount: number }) {
  const [today, setToday] = useState(() => toLocalDateKey())
  const [openedOn] = useState(today)
  const [openingDay, setOpeningDay] = useState(() => (isFirstOpening() ? toLocalDateKey() : undefined))
  useEffect(() => {
    const frame = requestAnimationFrame(() => setToday(toLocalDateKey()))
    return () => cancelAnimationFrame(frame)
  }, [messageCount])
  useEffect(() => {
    if (!isVisible) return
    const frame = requestAnimationFrame(() => {
      setToday(toLocalDateKey())
      if (isFirstOpening()) setOpeningDay(toLocalDateKey())
      keyValueStore.write(LAST_OPEN_KEY, toLocalDateKey())
    })
    return () => cancelAnimationFrame(frame)
  }, [isVisible])
  return { today, openedOn, openingDay }
}
