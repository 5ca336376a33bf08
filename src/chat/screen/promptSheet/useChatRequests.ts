import { useEffect, useEffectEvent, useState } from 'react'
import { useAssistantLaunchStore } from '@/chat/screen/promptSheet/assistantLaunch'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useDiaryPaneOpen } from '../dock/useDiaryPaneOpen'
import { appendPromptText, type ChatHandoff } from './chatHandoff'
import { useChatHandoff } from './useChatHandoff'

interface ChatRequestOptions {
  /** False for chats that only their own user writes in. */
  enabled: boolean
  sessionId?: string
  /** The conversation is there and no reply is under way. */
  isReady: boolean
  setInput: (change: (input: string) => string) => void
  /** Resolves when it has been sent, or has come back. */
  send: (message: ChatHandoff) => unknown
}

/**
 * Takes what other places have for this chat: words that the user is to look over go into the composer,
 * messages already sent there are sent here. Gives back a number that grows when the composer is to have the focus.
 */
export function useChatRequests({ enabled, sessionId, isReady, setInput, send }: ChatRequestOptions): number {
  const { pageActive } = usePageActivity()
  const launch = useAssistantLaunchStore(({ pending }) => pending)
  const [focusSignal, setFocusSignal] = useState(0)
  // A composer that is hidden takes no words to look over.
  const isListening = !useDiaryPaneOpen() && enabled && pageActive

  const prefill = useEffectEvent((prompt: string) => {
    setInput((input) => appendPromptText(input, prompt))
    setFocusSignal((signal) => signal + 1)
  })
  useChatHandoff({ enabled, sessionId, isReady, take: send })

  // In the next turn: by then the composer has its draft back, and an effect that React only tries out is over.
  useEffect(() => {
    if (!isListening || !launch) return
    const timer = setTimeout(() => {
      useAssistantLaunchStore.getState().consume(launch.nonce)
      prefill(launch.prompt)
    })
    return () => clearTimeout(timer)
  }, [isListening, launch])

  return focusSignal
}
