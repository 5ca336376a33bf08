import { useEffect } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { AboutYouFields } from './AboutYouFields'
import { CompanionScene } from './CompanionScene'
import { StepFrame } from './StepFrame'
import { StewardFields } from './StewardFields'
import { ThemePreviewCard } from './ThemePreviewCard'
import { useOnboardingFlow } from './useOnboardingFlow'
// oxlint-disable-next-line house/floors -- a step of the wizard, not a page with an address of its own
import { WelcomePage } from './WelcomePage'

/** The wizard for new users: a welcome page, their name and theme, and their companion. */
export function OnboardingWizard() {
  const flow = useOnboardingFlow()
  const result = useOnboardingStore((store) => store.userPreferences.result)
  const isCompleted = useOnboardingStore((store) => store.isCompleted)

  useEffect(() => useOnboardingStore.getState().startJourney(), [])
  useEffect(() => {
    if (!result || isCompleted) return
    useOnboardingStore.getState().completeOnboarding()
    appRouter.replace(result.kind === 'note' ? '/notes' : '/todos')
  }, [result, isCompleted])

  if (result) return null
  if (flow.step < 0) return <WelcomePage onStart={() => flow.goTo(0)} onSkip={flow.finish} />
  if (flow.step === 0)
    return (
      <StepFrame
        flow={flow}
        title="认识一下你"
        backLabel="返回欢迎页"
        aside={<ThemePreviewCard />}
        submitLabel="认识管家"
        skipLabel="跳过资料"
        onSkip={() => flow.goTo(1)}
      >
        <AboutYouFields />
      </StepFrame>
    )
  return (
    <StepFrame
      flow={flow}
      title="选一位陪伴管家"
      backLabel="上一步"
      aside={<CompanionScene />}
      submitLabel="进入岚汐记"
      skipLabel="稍后起名"
      onSkip={flow.applyDraftsAndFinish}
    >
      <StewardFields />
    </StepFrame>
  )
}
