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
/** The username that the server gives to a new account. */
const GENERATED_USERNAME = /^岚汐[0-9a-f]{6}$/

/** The steps of the wizard. The current step and what the user has typed are stored, so that a reload loses nothing. */
export function useOnboardingFlow() {
  const ownerId = useOnboardingStore((store) => store.ownerId)
  const { setUser } = useAuth()
  const step = useOnboardingStore((store) => clampStep(store.userPreferences.step))
  const [isSaving, setIsSaving] = useState(false)
  const [error, setError] = useState('')
  /** A ref, because a second click may come before `isSaving` is rendered. */
  const isUnderWay = useRef(false)
  /**
   * The nickname that the wizard has reported as another account's username. If the user submits the same nickname
   * again, the wizard continues.
   */
  const reportedTakenName = useRef<string>(undefined)

  /** False if another user has signed in while a request was running. */
  const isStillOwner = () => useOnboardingStore.getState().ownerId === ownerId

  const goTo = (next: number) => {
    if (isUnderWay.current) return
    setError('')
    useOnboardingStore.getState().updatePreferences({ step: next })
  }

  const finish = () => {
    if (!isStillOwner()) return
    useOnboardingStore.getState().completeOnboarding()
    // A failure is ignored: it only means that the user's other devices may show the wizard, too.
    UsersApi.completeOnboarding().catch(() => undefined)
    // Users who came by an invitation to a group stay on its page.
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
        // The server also uses the nickname as the username, unless another account has that username. The reloaded
        // account shows whether it was used.
        const user = await waitAtMost(ACCOUNT_LIMIT_MS, fetchAccount()).catch(() => undefined)
        if (isStillOwner()) {
          if (user?.id) setUser(user)
          if (nickname && nickname !== reportedTakenName.current && GENERATED_USERNAME.test(user?.username ?? '')) {
            reportedTakenName.current = nickname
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

/** Saves the nickname and the occupation. The server expects all information about the user, not only the changes. */
async function saveAboutUser(): Promise<string | undefined> {
  const { nickname, roleLabel } = useOnboardingStore.getState().userPreferences
  const name = nickname?.trim()
  const changes = { ...(name && { nickname: name }), ...(roleLabel && { occupation: roleLabel }) }
  if (Object.keys(changes).length) await GraphApi.updateUserInfo({ ...(await GraphApi.getUserInfo()), ...changes })
  return name
}

/**
 * Saves the assistant's name only if the user has typed one: the assistant of an existing user may already have a name.
 */
async function saveStewardName(): Promise<string | undefined> {
  const typed = useOnboardingStore.getState().userPreferences.assistantName
  if (typed === undefined) return undefined
  const name = typed.trim() || DEFAULT_ASSISTANT_NAME
  await UsersApi.updateAssistantSettings({ name })
  return name
}
