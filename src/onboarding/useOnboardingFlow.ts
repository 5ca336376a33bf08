import { useRef, useState } from 'react'
import { fetchAccount } from '@/auth/SessionRevalidator'
import { useAuth } from '@/auth/useAuth'
import { setCompanionCharacter } from '@/companion/companionPreferences'
import { normalizeCompanionId } from '@/companion/companions'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { waitAtMost } from '@/core/link/waitAtMost'
import { appRouter } from '@/core/navigation/appRouter'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { DEFAULT_ASSISTANT_NAME, useAssistantNameStore } from '@/services/assistantName'
import { GraphApi } from '@/services/GraphApi'
import { UsersApi } from '@/services/UsersApi'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { useThemeStore } from '@/shell/theme/themeStore'

const WELCOME = -1
const LAST_STEP = 1
const ACCOUNT_LIMIT_MS = 3_000
/** As the server calls a new account. */
const GIVEN_NAME = /^岚汐[0-9a-f]{6}$/

/** The user's way through the wizard. Where they are and what they typed is stored, so that a reload costs nothing. */
export function useOnboardingFlow() {
  const ownerId = useOnboardingStore((store) => store.ownerId)
  const { setUser } = useAuth()
  const step = useOnboardingStore((store) => clampStep(store.userPreferences.step))
  const [isSaving, setIsSaving] = useState(false)
  const [error, setError] = useState('')
  /** A second press can come before the first one is drawn. */
  const isUnderWay = useRef(false)
  /** The name of which the user knows that another account has it. */
  const toldOf = useRef<string>(undefined)

  /** Another user may have signed in while an answer was on its way. */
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
          if (name) {
            useAssistantNameStore.getState().setName(name)
            useOnboardingStore.getState().updatePreferences({ assistantName: name })
          }
          applyDraftsAndFinish()
        }
      } else {
        const nickname = await saveAboutUser()
        // The name given here becomes the account's own, unless another account has it.
        const user = await waitAtMost(ACCOUNT_LIMIT_MS, fetchAccount()).catch(() => undefined)
        if (isStillOwner()) {
          if (user?.id) setUser(user)
          if (nickname && nickname !== toldOf.current && GIVEN_NAME.test(user?.username ?? '')) {
            toldOf.current = nickname
            setError(`已有人用「${nickname}」作用户名。换一个，或再按一次继续，我仍会这样称呼你。`)
          } else useOnboardingStore.getState().updatePreferences({ step: LAST_STEP })
        }
      }
    } catch (failure) {
      setError(outcomeText(failure, '保存失败，已保留输入。请重试或跳过。'))
    }
    isUnderWay.current = false
    setIsSaving(false)
  }

  return { step, isSaving, error, goTo, finish, applyDraftsAndFinish, submit }
}

const clampStep = (step: number | undefined): number => Math.min(Math.max(step ?? WELCOME, WELCOME), LAST_STEP)

/** The record may say more of a user who has been here for long, and the server takes it only whole. */
async function saveAboutUser(): Promise<string | undefined> {
  const { nickname, roleLabel } = useOnboardingStore.getState().userPreferences
  const name = nickname?.trim()
  const told = { ...(name && { nickname: name }), ...(roleLabel && { occupation: roleLabel }) }
  if (Object.keys(told).length) await GraphApi.updateUserInfo({ ...(await GraphApi.getUserInfo()), ...told })
  return name
}

/** Nothing when the user has typed none: the assistant may have had one for long. */
async function saveStewardName(): Promise<string | undefined> {
  const typed = useOnboardingStore.getState().userPreferences.assistantName
  if (typed === undefined) return undefined
  const name = typed.trim() || DEFAULT_ASSISTANT_NAME
  await UsersApi.updateAssistantSettings({ name })
  return name
}
