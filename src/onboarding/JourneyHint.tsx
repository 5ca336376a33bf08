import { Link } from 'wouter'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Button } from '@/ui/form/Button'
import { HintCard } from './HintCard'
import { isHintDue } from './hintsDue'
import { JOURNEY_HINTS, type JourneyHintPage } from './journeyHints'

/** Tells a new user what a page is for. Once closed, it never comes back. */
export function JourneyHint({ page }: { page: JourneyHintPage }) {
  const isShown = useOnboardingStore((state) => isHintDue(state, page))
  if (!isShown) return null
  const { title, body, action, href } = JOURNEY_HINTS[page]
  return (
    <HintCard page={page} title={title} body={body}>
      <Button asChild variant="link" size="sm" className="mt-1.5 -mb-1.5 -ml-2">
        <Link href={href}>{action}</Link>
      </Button>
    </HintCard>
  )
}
