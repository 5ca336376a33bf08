import { useEffect, useEffectEvent, useState } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { ChatMessageList } from './ChatMessageList'

type List = typeof ChatMessageList

let arrived: List | undefined
const fetchList = async (): Promise<List> => (arrived ??= (await import('./ChatMessageList')).ChatMessageList)

/**
 * Loads `ChatMessageList` after the composer, so that the user can type earlier on a slow phone. The list, with its
 * texts, cards and pictures, is most of the chat's code. Returns undefined until the code has been loaded.
 */
export function useMessageList(): List | undefined {
  const [Shown, setShown] = useState(() => arrived)
  const fetchAndShow = useEffectEvent(() =>
    fetchList().then(
      (Arrived) => setShown(() => Arrived),
      (failure: unknown) => appLogger.warn('[AIChat] 消息列表加载失败', { error: failureText(failure) }),
    ),
  )
  useEffect(() => {
    if (Shown) return
    void fetchAndShow()
    return whenServerReturns(() => void fetchAndShow())
  }, [Shown])
  return Shown
}
