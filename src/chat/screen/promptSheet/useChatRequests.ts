import { useEffect, useEffectEvent, useState } from 'react'
import { useAssistantLaunchStore } from '@/chat/screen/promptSheet/assistantLaunch'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useDiaryPaneOpen } from '../dock/useDiaryPaneOpen'
import { appendPromptText, type ChatHandoff } from './chatHandoff'
import { useChatHandoff } from './useChatHandoff'

interface ChatRequestOptions {
  /** False for a chat into which other pages may not write. */
  enabled: boolean
  sessionId?: string
  /** The conversation has been loaded and no reply is streaming. */
  isReady: boolean
  setInput: (change: (input: string) => string) => void
  /** Resolves when the message has been sent, or has returned to the composer. */
  send: (message: ChatHandoff) => unknown
}

/**
 * Receives what other pages hand to this chat. A suggested prompt is written into the composer. A message that the user
 * has sent on another page is sent in this chat. Returns a number that is increased to request the focus for the
 * composer.
 */
export function useChatRequests({ enabled, sessionId, isReady, setInput, send }: ChatRequestOptions): number {
  const { pageActive } = usePageActivity()
  const launch = useAssistantLaunchStore(({ pending }) => pending)
  const [focusSignal, setFocusSignal] = useState(0)
  // A hidden composer must not take a prompt, because the user wouldn't see it.
  const isListening = !useDiaryPaneOpen() && enabled && pageActive

  const prefill = useEffectEvent((prompt: string) => {
    setInput((input) => appendPromptText(input, prompt))
    setFocusSignal((signal) => signal + 1)
  })
  useChatHandoff({ enabled, sessionId, isReady, take: send })

  // Waits until the composer has restored its draft, because the prompt is added below that text.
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
