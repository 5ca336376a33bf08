import { useEffect, useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { toLocalDateKey } from '@/core/text/dateTexts'

const LAST_OPEN_KEY = 'assistant-last-open-date'

/** A device on which the chat was never open has no yesterday: it opens at the end, where the talk stands. */
function isFirstOpening(): boolean {
  const last = keyValueStore.read(LAST_OPEN_KEY)
  return Boolean(last) && last !== toLocalDateKey()
}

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
