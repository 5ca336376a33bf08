import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { AiApi } from '../AiApi'

const LAST_READ_KEY = 'lastReadGreetingTimestamp'

/** Called when the user sees the conversation. */
export const markGreetingsRead = (): void => void keyValueStore.write(LAST_READ_KEY, new Date().toISOString())

/** Whether the assistant has sent a greeting since the user last saw the conversation. */
export function useUnreadGreeting() {
  const [hasUnread, setHasUnread] = useState(false)
  useEffect(() => {
    const since = keyValueStore.read(LAST_READ_KEY)
    // A late response must not show the badge again after the greetings were read or the page was closed.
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
