import { useRef, useState } from 'react'
import { fetchAccount } from '@/auth/SessionRevalidator'
import { useAuth } from '@/auth/useAuth'
import { setCompanionCharacter } from '@/companion/companionPreferences'
import { normalizeCompanionId } from '@/companion/companions'
import { appRouter } from '@/core/navigation/appRouter'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { DEFAULT_ASSISTANT_NAME, useAssistantNameStore } from '@/services/assistantName'
import { GraphApi } from '@/services/GraphApi'
import { UsersApi } from '@/services/UsersApi'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { useThemeStore } from '@/shell/theme/themeStore'

const WELCOME = -1
const LAST_STEP = 1

/** The user's way through the wizard. Where they are and what they typed is stored, so that a reload costs nothing. */
export function useOnboardingFlow() {
  const ownerId = useOnboardingStore((store) => store.ownerId)
  const { setUser } = useAuth()
  const step = useOnboardingStore((store) => clampStep(store.userPreferences.step))
  const [isSaving, setIsSaving] = useState(false)
  const [error, setError] = useState('')
  /** A second press can come before the first one is drawn. */
  const isUnderWay = useRef(false)

  /** Somebody else may have signed in while an answer was on its way. */
  const isStillOwner = () => useOnboardingStore.getState().ownerId === ownerId

  const goTo = (next: number) => {
    if (isUnderWay.current) return
    setError('')
    useOnboardingStore.getState().updatePreferences({ step: next })
  }

  const finish = () => {
    if (!isStillOwner()) return
    useOnboardingStore.getState().completeOnboarding()
    // Only the user's other devices miss it.
    UsersApi.completeOnboarding().catch(() => undefined)
    // A friend's invitation is what brought them here.
    if (normalizeRoutePath(window.location.pathname) !== '/groups/join') appRouter.replace('/')
  }

  const applyDraftsAndFinish = () => {
    if (!isStillOwner()) return
    const { userPreferences, updatePreferences } = useOnboardingStore.getState()
    const { companionDraft, themeDraft } = userPreferences
    if (companionDraft) setCompanionCharacter(normalizeCompanionId(companionDraft))
    if (themeDraft) useThemeStore.getState().setTheme(themeDraft)
    updatePreferences({ companionDraft: undefined, themeDraft: undefined })
    finish()
  }

  const submit = async () => {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setIsSaving(true)
    setError('')
    try {
      if (step === LAST_STEP) {
        const name = await saveStewardName()
        if (isStillOwner()) {
          useAssistantNameStore.getState().setName(name)
          useOnboardingStore.getState().updatePreferences({ assistantName: name })
          applyDraftsAndFinish()
        }
      } else {
        await saveAboutUser()
        // The name given here may have become the account's own.
        void fetchAccount().then(
          (user) => isStillOwner() && user?.id && setUser(user),
          () => undefined,
        )
        if (isStillOwner()) useOnboardingStore.getState().updatePreferences({ step: LAST_STEP })
      }
    } catch {
      setError('保存失败，已保留输入。请重试或跳过。')
    }
    isUnderWay.current = false
    setIsSaving(false)
  }

  return { step, isSaving, error, goTo, finish, applyDraftsAndFinish, submit }
}

const clampStep = (step: number | undefined): number => Math.min(Math.max(step ?? WELCOME, WELCOME), LAST_STEP)

async function saveAboutUser(): Promise<void> {
  const { nickname, roleLabel } = useOnboardingStore.getState().userPreferences
  const name = nickname?.trim()
  if (name || roleLabel)
    await GraphApi.updateUserInfo({ ...(name && { nickname: name }), ...(roleLabel && { occupation: roleLabel }) })
}

async function saveStewardName(): Promise<string> {
  const name = useOnboardingStore.getState().userPreferences.assistantName?.trim() || DEFAULT_ASSISTANT_NAME
  await UsersApi.updateAssistantSettings({ name })
  return name
}
