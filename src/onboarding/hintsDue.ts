import type { OnboardingState } from '@/shell/launch/onboardingStore'

export const isHintDue = (state: OnboardingState, page: string): boolean =>
  state.journeyStarted && state.isCompleted && !state.dismissedHints.includes(page)

/** The home page's hint offers to write a first jotting: over as soon as there is one. */
export const shouldShowFirstNoteHint = (state: OnboardingState): boolean =>
  isHintDue(state, 'assistant') && !state.userPreferences.result && !state.userPreferences.firstNoteSaved
