import { useEffect } from 'react'
import { useCompanionCues } from '../companionCues'
import type { CompanionMotion } from './motions'

interface FeedbackOptions {
  isHere: boolean
  /** What the chat keeps the figure busy with. */
  action?: CompanionMotion
  react: (motion: CompanionMotion) => void
}

/** The page may have changed since: each cue is answered once, by whichever composer its page has. */
let answeredId = 0

/** Lets the figure answer what happened on the page. */
export function useFeedback({ isHere, action, react }: FeedbackOptions): void {
  const feedback = useCompanionCues((store) => store.feedback)
  useEffect(() => {
    if (!feedback || !isHere || feedback.id === answeredId || feedback.href !== window.location.href) return
    answeredId = feedback.id
    if (feedback.expiresAt < Date.now() || action === 'listen' || action === 'speak') return
    if (feedback.action === 'notice' || !action) react(feedback.action)
  }, [feedback, isHere, action, react])
}
