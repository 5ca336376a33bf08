import { useEffect, useEffectEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useChatHandoffStore, type ChatHandoff } from './chatHandoff'

interface ChatHandoffOptions {
  enabled: boolean
  sessionId?: string
  /** The conversation is there and no reply is under way. */
  isReady: boolean
  take: (message: ChatHandoff) => unknown
}

/** Takes a message over that was sent elsewhere, once. */
export function useChatHandoff({ enabled, sessionId, isReady, take }: ChatHandoffOptions): void {
  const { pageActive } = usePageActivity()
  const handoff = useChatHandoffStore(({ pending }) => pending)
  const pass = useEffectEvent(take)
  const isOpen = enabled && pageActive && isReady
  const isForHere = isOpen && handoff !== null && handoff.targetSessionId === sessionId
  useEffect(() => {
    if (!isForHere || !handoff) return
    // In the next turn: the composer has its draft back, and an effect that React only tries out is over.
    const timer = setTimeout(() => {
      useChatHandoffStore.getState().consume(handoff.nonce)
      pass(handoff)
    })
    return () => clearTimeout(timer)
  }, [isForHere, handoff])
}
