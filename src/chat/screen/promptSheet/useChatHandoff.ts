import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useChatHandoffStore, type ChatHandoff } from './chatHandoff'

interface ChatHandoffOptions {
  enabled: boolean
  sessionId?: string
  /** The conversation has been loaded and no reply is streaming. */
  isReady: boolean
  /** Sends the message. Resolves when it has been sent, or has returned to the composer. */
  take: (message: ChatHandoff) => unknown
}

/**
 * Sends the messages that were written on other pages, one after the other. Otherwise a message could arrive before an
 * earlier one whose attachments are still uploading.
 */
export function useChatHandoff({ enabled, sessionId, isReady, take }: ChatHandoffOptions): void {
  const { pageActive } = usePageActivity()
  const next = useChatHandoffStore(({ waiting }) => waiting.find((each) => each.targetSessionId === sessionId))
  const [isSending, setIsSending] = useState(false)
  const sendHandoff = useEffectEvent(async (message: ChatHandoff) => {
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
    // React's strict mode runs this effect twice. The timer of the first run is cancelled, so the message is sent once.
    const timer = setTimeout(() => {
      useChatHandoffStore.getState().consume(next)
      void sendHandoff(next)
    })
    return () => clearTimeout(timer)
  }, [isOpen, next])
}
