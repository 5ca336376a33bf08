import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage } from '@/core/storage/deviceStorage'

export const ONBOARDING_STEP_LABELS = ['你与主题', '你的管家'] as const
export const ONBOARDING_ROLE_LABELS = ['学生', '职场人', '创业者 / 一人公司', '自由职业者', '照顾家庭', '其他'] as const
export const ONBOARDING_PALETTE_IDS = ['purple', 'dark', 'forest', 'amber', 'rose'] as const

/** The first record that the user has created, and its path. */
interface OnboardingResult {
  kind: 'note' | 'todo'
  href: string
}

interface OnboardingPreferences {
  /** -1 is the welcome page. */
  step?: number
  nickname?: string
  roleLabel?: (typeof ONBOARDING_ROLE_LABELS)[number]
  /** The selected theme. It is applied when the user finishes the onboarding. */
  themeDraft?: (typeof ONBOARDING_PALETTE_IDS)[number]
  companionDraft?: string
  assistantName?: string
  result?: OnboardingResult
  firstNoteSaved?: boolean
}

export interface OnboardingState {
  ownerId: string | null
  /** The wizard has been shown on this device. */
  journeyStarted: boolean
  /** Pages whose hint the user has closed. */
  dismissedHints: string[]
  isCompleted: boolean
  userPreferences: OnboardingPreferences
}

interface OnboardingStore extends OnboardingState {
  bindUser: (userId: string) => void
  startJourney: () => void
  dismissHint: (page: string) => void
  completeOnboarding: () => void
  updatePreferences: (patch: OnboardingPreferences) => void
  /** Returns whether this was the user's first jotting, so that the caller can show a message about it. */
  markFirstNoteSaved: (ownerId: string) => boolean
}

const UNTOUCHED = { journeyStarted: false, dismissedHints: [], isCompleted: false, userPreferences: {} }

/**
 * The onboarding progress of this device's user. Don't rename `ownerId`: `restoreAppearance` reads it directly from the
 * storage.
 */
export const useOnboardingStore = create<OnboardingStore>()(
  persist(
    (set, get) => ({
      ownerId: null,
      ...UNTOUCHED,

      bindUser: (ownerId) => {
        const previous = get().ownerId
        if (previous !== ownerId) set(previous === null ? { ownerId } : { ownerId, ...UNTOUCHED })
      },
      startJourney: () => set({ journeyStarted: true }),
      dismissHint: (page) => set(({ dismissedHints }) => ({ dismissedHints: [...dismissedHints, page] })),
      completeOnboarding: () => set({ isCompleted: true }),
      updatePreferences: (patch) =>
        set(({ userPreferences }) => ({ userPreferences: { ...userPreferences, ...patch } })),

      markFirstNoteSaved: (ownerId) => {
        const state = get()
        const { firstNoteSaved, result } = state.userPreferences
        const isFirst =
          ownerId === state.ownerId &&
          state.journeyStarted &&
          state.isCompleted &&
          !firstNoteSaved &&
          result?.kind !== 'note'
        if (isFirst) state.updatePreferences({ firstNoteSaved: true })
        return isFirst
      },
    }),
    {
      name: 'velmorine-onboarding-completed',
      version: 0,
      storage: deviceStorage,
    },
  ),
)
