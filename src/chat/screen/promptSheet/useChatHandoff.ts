import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useChatHandoffStore, type ChatHandoff } from './chatHandoff'

interface ChatHandoffOptions {
  enabled: boolean
  sessionId?: string
  /** The conversation is there and no reply is under way. */
  isReady: boolean
  /** Resolves when the message has been sent, or has come back. */
  take: (message: ChatHandoff) => unknown
}

/** Takes over what was sent elsewhere, one message after the other: pictures of one may still go up. */
export function useChatHandoff({ enabled, sessionId, isReady, take }: ChatHandoffOptions): void {
  const { pageActive } = usePageActivity()
  const next = useChatHandoffStore(({ waiting }) => waiting.find((each) => each.targetSessionId === sessionId))
  const [isSending, setIsSending] = useState(false)
  const pass = useEffectEvent(async (message: ChatHandoff) => {
    setIsSending(true)
    try {
      await take(message)
    } finally {
      setIsSending(false)
    }
  })
  const isOpen = enabled && pageActive && isReady && !isSending
  useEffect(() => {
    if (!isOpen || !next) return
    // In the next turn: the composer has its draft back, and an effect that React only tries out is over.
    const timer = setTimeout(() => {
      useChatHandoffStore.getState().consume(next)
      void pass(next)
    })
    return () => clearTimeout(timer)
  }, [isOpen, next])
}
