import { RotateCcw } from 'lucide-react'
import { useRef } from 'react'
import { CompanionFigure } from '@/companion/CompanionFigure'
import { useCompanionCharacter } from '@/companion/companionPreferences'
import { COMPANIONS, DEFAULT_COMPANION_ID, normalizeCompanionId, type CompanionId } from '@/companion/companions'
import { LanxiGreeting } from '@/companion/LanxiGreeting'
import { useGreeting } from '@/companion/useGreeting'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

/** The chosen companion greets the user, or says the name that the user has typed for the assistant. */
export function CompanionScene() {
  const { companionDraft, assistantName } = useOnboardingStore((store) => store.userPreferences)
  const current = useCompanionCharacter()
  const id = normalizeCompanionId(companionDraft ?? current)
  const { name, greeting } = COMPANIONS[id]
  const typedName = assistantName?.trim()
  return (
    <div className="flex items-center gap-3 desktop:flex-col desktop:items-start desktop:gap-6">
      <div className="companion-moon w-36 shrink-0 desktop:w-72">
        {id === DEFAULT_COMPANION_ID ? <LanxiGreeting className="w-full" /> : <Greeter key={id} id={id} />}
      </div>
      <section aria-label="称呼预览" aria-live="polite" className="min-w-0">
        <h2 className="text-lg font-semibold">{name}</h2>
        <p className="mt-0.5 text-sm wrap-anywhere text-muted-foreground desktop:text-base">
          {typedName ? `以后就叫我「${typedName}」吧。` : greeting}
        </p>
      </section>
    </div>
  )
}

function Greeter({ id }: { id: CompanionId }) {
  const view = useRef<HTMLDivElement>(null)
  const { isAllowed, turn, start } = useGreeting({ view })
  return (
    <div ref={view} className="relative">
      <CompanionFigure key={turn} id={id} pose="welcome" isMoving={turn > 0} className="w-full" />
      <HeaderIconButton
        ariaLabel={`重播${COMPANIONS[id].name}的招手动作`}
        disabled={!isAllowed}
        onClick={start}
        className="absolute right-0 bottom-0 rounded-full border border-border bg-card text-muted-foreground"
      >
        <RotateCcw className="size-4!" />
      </HeaderIconButton>
    </div>
  )
}
