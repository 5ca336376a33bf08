import type { OnboardingState } from '@/shell/launch/onboardingStore'

export const isHintDue = (state: OnboardingState, page: string): boolean =>
  state.journeyStarted && state.isCompleted && !state.dismissedHints.includes(page)

/** The home page's hint suggests writing a first jotting, so it is no longer shown once there is one. */
export const shouldShowFirstNoteHint = (state: OnboardingState): boolean =>
  isHintDue(state, 'assistant') && !state.userPreferences.result && !state.userPreferences.firstNoteSaved
