import { useEffect, useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { toLocalDateKey } from '@/core/text/dateTexts'

const LAST_OPEN_KEY = 'assistant-last-open-date'

const isFirstOpening = (): boolean => keyValueStore.read(LAST_OPEN_KEY) !== toLocalDateKey()

/**
 * Today, the day on which the home was opened, and the one at whose beginning the chat opens: only its first opening does. A home kept open past midnight
 * learns of the new day when the user comes back to it, or says something.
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
