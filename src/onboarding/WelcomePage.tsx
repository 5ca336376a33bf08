import { LanxiGreeting } from '@/companion/LanxiGreeting'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Button } from '@/ui/form/Button'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { EveningHills } from './EveningHills'

interface WelcomePageProps {
  onStart: () => void
  onSkip: () => void
}

export function WelcomePage({ onStart, onSkip }: WelcomePageProps) {
  const themeDraft = useOnboardingStore((store) => store.userPreferences.themeDraft)
  return (
    <main data-palette-preview={themeDraft} className="h-dvh overflow-y-auto bg-background">
      <EveningHills />
      <div className="relative mx-auto flex min-h-full w-full max-w-[70rem] flex-col px-6 pt-safe-top pb-[calc(var(--safe-area-bottom)+1.5rem)] tablet:px-10">
        <header className="flex h-header shrink-0 items-center gap-2">
          <VelmorineAssistant className="size-7" />
          <span className="font-serif text-lg font-semibold tracking-widest">岚汐记</span>
          <span className="mt-1 text-2xs tracking-widest text-muted-foreground">VELMORINE</span>
          <Button variant="ghost" size="sm" className="-mr-3 ml-auto text-muted-foreground" onClick={onSkip}>
            先逛逛
          </Button>
        </header>
        <div className="grid grow content-between gap-6 pt-6 tablet:grid-cols-2 tablet:content-center tablet:gap-x-8 tablet:gap-y-9 tablet:pt-0 desktop:gap-x-16">
          <div className="tablet:self-end">
            <p className="text-sm text-muted-foreground">为你的生活，留一颗星</p>
            <h1 className="mt-2 text-3xl font-semibold text-balance">
              那些在意的事，
              <br />
              <span className="text-primary">管家</span>陪你一起。
            </h1>
            <p className="mt-3 text-base text-muted-foreground">随手记下生活，也把想做的事安排好。</p>
          </div>
          <ExampleScene />
          <Button size="lg" className="w-full tablet:w-60 tablet:self-start" onClick={onStart}>
            遇见我的管家
          </Button>
        </div>
      </div>
    </main>
  )
}

const ExampleScene = () => (
  <section
    aria-label="随记示例"
    className="relative mx-auto w-full max-w-88 tablet:[grid-column:2] tablet:row-span-2 tablet:row-start-1 tablet:max-w-108"
  >
    <div className="companion-moon mx-auto w-[min(80%,34vh)] tablet:w-[min(80%,46vh)]">
      <LanxiGreeting className="w-full" />
    </div>
    <Surface variant="raised" as="article" className="relative -mt-8 rounded-card p-card">
      <h2 className="flex items-center justify-between text-xs text-muted-foreground">
        一句随记
        <span className="flex h-6 items-center rounded-full bg-fill px-2.5">示例</span>
      </h2>
      <p className="mt-1.5 font-serif text-base">“今天绕了点远路，看到了很美的晚霞。”</p>
    </Surface>
  </section>
)
