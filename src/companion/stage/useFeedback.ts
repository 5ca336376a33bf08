import { useEffect } from 'react'
import { useCompanionCues } from '../companionCues'
import type { CompanionMotion } from './motions'

interface FeedbackOptions {
  isHere: boolean
  /** The motion that fits what happens in the chat. */
  action?: CompanionMotion
  react: (motion: CompanionMotion) => void
}

/** The last event that a companion has reacted to. The companion at another composer must not react to it again. */
let answeredId = 0

/** Lets the companion react to events on the page. */
export function useFeedback({ isHere, action, react }: FeedbackOptions): void {
  const feedback = useCompanionCues((store) => store.feedback)
  useEffect(() => {
    if (!feedback || !isHere || feedback.id === answeredId || feedback.href !== window.location.href) return
    answeredId = feedback.id
    if (feedback.expiresAt < Date.now() || action === 'listen' || action === 'speak') return
    if (feedback.action === 'notice' || !action) react(feedback.action)
  }, [feedback, isHere, action, react])
}
