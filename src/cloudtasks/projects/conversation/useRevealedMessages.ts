import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { markReplyExpanded } from '@/chat/engine/reply/expandedReplies'
import type { ChatMessage } from '@/chat/engine/types'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { cutToRevealed, newestReply, noticeNew, openReveal, revealMore, type Reveal } from './revealReplies'

const STEP_MS = 60

/**
 * Returns the messages, with new replies revealed step by step. Replies are new if they arrive after the messages have
 * first been loaded (`isReady`).
 */
export function useRevealedMessages(messages: readonly ChatMessage[], isReady: boolean): readonly ChatMessage[] {
  const [reveal, setReveal] = useState<Reveal>()
  const [isStill] = useState(prefersReducedMotion)
  // Calculated while rendering, so that a new reply is never visible in full for a moment.
  const current = isStill
    ? undefined
    : reveal
      ? noticeNew(reveal, messages)
      : isReady
        ? openReveal(messages)
        : undefined
  if (current !== reveal && current) setReveal(current)

  const isGrowing = !!current && Object.keys(current.shown).length > 0
  const grow = useEffectEvent(() => setReveal((known) => known && revealMore(known, messages)))
  useEffect(() => {
    if (!isGrowing) return undefined
    let last = 0
    const step = (now: number) => {
      if (now - last >= STEP_MS) {
        last = now
        grow()
      }
      frame = requestAnimationFrame(step)
    }
    let frame = requestAnimationFrame(step)
    return () => cancelAnimationFrame(frame)
  }, [isGrowing])
  // Long replies are collapsed, but not the newest one. It has to be marked before its row is rendered.
  markReplyExpanded(newestReply(messages)?.id ?? '')
  return useMemo(() => (current ? cutToRevealed(messages, current) : messages), [messages, current])
}
