import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { AiApi } from '../AiApi'

const LAST_READ_KEY = 'lastReadGreetingTimestamp'

/** The user has the conversation before them. */
export const markGreetingsRead = (): void => void keyValueStore.write(LAST_READ_KEY, new Date().toISOString())

/** Whether the assistant has written of its own accord since the user last looked. */
export function useUnreadGreeting() {
  const [hasUnread, setHasUnread] = useState(false)
  useEffect(() => {
    const since = keyValueStore.read(LAST_READ_KEY)
    // Read meanwhile, or the page is gone: an answer must not bring the dot back.
    const isWanted = () => !isOver && keyValueStore.read(LAST_READ_KEY) === since
    let isOver = false
    AiApi.getUnreadGreetingCount(since ?? undefined).then(
      ({ hasNew }) => isWanted() && setHasUnread(hasNew),
      (failure: unknown) => appLogger.warnUnlessTransient('[UnreadGreeting] 获取未读问候计数失败', failure),
    )
    return () => {
      isOver = true
    }
  }, [])
  return {
    hasUnread,
    markAsRead: () => {
      markGreetingsRead()
      setHasUnread(false)
    },
  }
}
