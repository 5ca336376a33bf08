import { useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'

/** Holds the day of the last digest that the user has opened. */
const DAILY_DIGEST_READ_KEY = 'daily-digest-read-date'

const isLaterThanRead = (date: string): boolean => date > (keyValueStore.read(DAILY_DIGEST_READ_KEY) ?? '')

/** Whether the digest of `date` is newer than the last one that the user has opened. */
export function useDigestRead(date: string) {
  const [isUnread, setUnread] = useState(() => isLaterThanRead(date))
  const markRead = () => {
    // Opening an older digest must not make newer ones unread again.
    if (isLaterThanRead(date)) keyValueStore.write(DAILY_DIGEST_READ_KEY, date)
    setUnread(false)
  }
  return { isUnread, markRead }
}
