import { useEffect, useRef } from 'react'
import { useCompanionCues, type CompanionFeedback } from '../companionCues'
import type { CompanionMotion } from './motions'

interface FeedbackOptions {
  channel: CompanionFeedback['channel']
  isVisible: boolean
  /** What the chat keeps the figure busy with. */
  action?: CompanionMotion
  react: (motion: CompanionMotion) => void
}

/** Lets the figure answer what happened on the page, each cue once. */
export function useFeedback({ channel, isVisible, action, react }: FeedbackOptions): void {
  const feedback = useCompanionCues((store) => store.feedback)
  const seenId = useRef(feedback?.id)
  useEffect(() => {
    if (!feedback || !isVisible || feedback.channel !== channel || feedback.id === seenId.current) return
    seenId.current = feedback.id
    if (feedback.href !== window.location.href || feedback.expiresAt < Date.now()) return
    if (action === 'listen' || action === 'speak') return
    if (feedback.action === 'notice' || (!action && (feedback.action === 'celebrate' || channel === 'notes')))
      react(feedback.action)
  }, [feedback, isVisible, channel, action, react])
}
