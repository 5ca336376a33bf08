import { useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'

/** Holds the day of the last digest that the user has opened. */
const DAILY_DIGEST_READ_KEY = 'daily-digest-read-date'

const isLaterThanRead = (date: string): boolean => date > (keyValueStore.read(DAILY_DIGEST_READ_KEY) ?? '')

/** Whether the digest of a day is news to the user. */
export function useDigestRead(date: string) {
  const [isUnread, setUnread] = useState(() => isLaterThanRead(date))
  const markRead = () => {
    // An old digest that is read again does not make the newer ones news.
    if (isLaterThanRead(date)) keyValueStore.write(DAILY_DIGEST_READ_KEY, date)
    setUnread(false)
  }
  return { isUnread, markRead }
}
