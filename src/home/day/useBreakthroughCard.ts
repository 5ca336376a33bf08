import { useEffect, useEffectEvent, useRef } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { toLocalDateKey } from '@/core/text/dateTexts'
import {
  BREAKTHROUGH_SETTLED_EVENT,
  type BreakthroughSettledDetail,
} from '@/records/planning/breakthrough/breakthroughEvents'
import { AiApi } from '@/services/AiApi'

/**
 * Asks the server for a card about a todo that the user keeps postponing. Asks again after the user has split such a
 * todo into small steps. The server decides whether there is a card.
 */
export function useBreakthroughCard({ isInitializing, find }: Conversation): void {
  const ask = useEffectEvent(async () => {
    try {
      const { status, messageId } = await AiApi.recommendBreakthrough(toLocalDateKey())
      // The server has added the card to the chat as a message. It only has to be loaded.
      if (status === 'created' && messageId) await find?.(messageId)
    } catch (failure) {
      appLogger.warn('[BreakthroughCard] Failed to recommend breakthrough', { error: failureText(failure) })
    }
  })
  const { canWork } = usePageActivity()
  const hasAsked = useRef(false)
  useEffect(() => {
    if (isInitializing || !canWork || hasAsked.current) return
    // React's strict mode runs this effect twice and cleans up the first run at once. Without the delay, the server
    // would be asked twice.
    const timer = setTimeout(() => {
      hasAsked.current = true
      void ask()
    })
    return () => clearTimeout(timer)
  }, [isInitializing, canWork])
  useEffect(() => {
    const settled = (event: Event) => {
      if ((event as CustomEvent<BreakthroughSettledDetail>).detail.outcome === 'confirmed') void ask()
    }
    window.addEventListener(BREAKTHROUGH_SETTLED_EVENT, settled)
    return () => window.removeEventListener(BREAKTHROUGH_SETTLED_EVENT, settled)
  }, [])
}
