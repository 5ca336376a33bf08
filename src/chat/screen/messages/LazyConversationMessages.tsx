import { useEffect, useState } from 'react'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import type { ConversationMessages, ConversationMessagesProps } from './ConversationMessages'
import { MessageColumn } from './MessageColumn'
import { WaitingForMessages } from './WaitingForMessages'

type Component = typeof ConversationMessages

let loaded: Component | undefined
const loadComponent = async (): Promise<Component> =>
  (loaded ??= (await import('./ConversationMessages')).ConversationMessages)

/**
 * Loads the code of `ConversationMessages` after the composer, so that the user can type earlier on a slow phone. Most
 * of the chat's code is needed only to show messages, with their cards and pictures.
 */
export function LazyConversationMessages(props: ConversationMessagesProps) {
  const [Loaded, setLoaded] = useState(() => loaded)
  useEffect(() => {
    if (Loaded) return undefined
    return retryUntilSuccess(async () => {
      const component = await loadComponent()
      setLoaded(() => component)
    })
  }, [Loaded])
  if (Loaded) return <Loaded {...props} />
  return (
    <div className="min-h-0 flex-1 overflow-hidden">
      <MessageColumn className={props.messageAreaClassName}>
        <WaitingForMessages slot={props.loadingSlot} />
      </MessageColumn>
    </div>
  )
}
