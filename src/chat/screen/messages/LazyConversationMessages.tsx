import { useEffect, useEffectEvent, useState } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { ConversationMessages, ConversationMessagesProps } from './ConversationMessages'
import { MessageColumn } from './MessageColumn'
import { WaitingForMessages } from './WaitingForMessages'

type Messages = typeof ConversationMessages

let arrived: Messages | undefined
const fetchMessages = async (): Promise<Messages> =>
  (arrived ??= (await import('./ConversationMessages')).ConversationMessages)

/**
 * Loads `ConversationMessages` after the composer, so that the user can type earlier on a slow phone. The messages, with
 * their texts, cards and pictures, are most of the chat's code.
 */
export function LazyConversationMessages(props: ConversationMessagesProps) {
  const [Shown, setShown] = useState(() => arrived)
  const fetchAndShow = useEffectEvent(() =>
    fetchMessages().then(
      (Arrived) => setShown(() => Arrived),
      (failure: unknown) => appLogger.warn('[AIChat] 消息列表加载失败', { error: failureText(failure) }),
    ),
  )
  useEffect(() => {
    if (Shown) return
    void fetchAndShow()
    return whenServerReturns(() => void fetchAndShow())
  }, [Shown])
  if (Shown) return <Shown {...props} />
  return (
    <div className="min-h-0 flex-1 overflow-hidden">
      <MessageColumn className={props.messageAreaClassName}>
        <WaitingForMessages slot={props.loadingSlot} />
      </MessageColumn>
    </div>
  )
}
