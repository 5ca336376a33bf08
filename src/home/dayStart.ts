import { useEffect, useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { toLocalDateKey } from '@/core/text/dateTexts'

const LAST_OPEN_KEY = 'assistant-last-open-date'

const isFirstOpening = (): boolean => keyValueStore.read(LAST_OPEN_KEY) !== toLocalDateKey()

/**
 * The day at whose beginning the chat opens, if it is opened for the first time that day. A home kept open past
 * midnight learns of the new day when the user comes back to it.
 */
export function useDayToOpenAt(isVisible: boolean): string | undefined {
  const today = toLocalDateKey()
  const [day, setDay] = useState(() => (isFirstOpening() ? today : undefined))
  if (isVisible && day !== today && isFirstOpening()) setDay(today)
  useEffect(() => {
    if (isVisible) keyValueStore.write(LAST_OPEN_KEY, toLocalDateKey())
  }, [isVisible])
  return day
}
