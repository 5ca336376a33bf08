import { Link } from 'wouter'
import { NOTES_COMPOSE_HREF } from '@/core/pages/pageSegments'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Button } from '@/ui/form/Button'
import { HintCard } from './HintCard'
import { isHintDue, shouldShowFirstNoteHint } from './hintsDue'

/**
 * A hint on the home page that leads new users to their first jotting. Users who went through the wizard of an earlier
 * release get a link to what they created there.
 */
export function FirstNoteHint() {
  const result = useOnboardingStore((state) => state.userPreferences.result)
  const isShown = useOnboardingStore((state) =>
    result ? isHintDue(state, 'assistant') : shouldShowFirstNoteHint(state),
  )
  return (
    isShown && (
      <HintCard
        page="assistant"
        title="今天有什么想留下？"
        body="一句话、一张图，或说两句。以后想找，去「记忆 → 随记」。"
      >
        {result ? (
          <Button asChild variant="link" size="sm" className="mt-1.5 -mb-1.5 -ml-2">
            <Link href={result.href}>查看我的第一份成果</Link>
          </Button>
        ) : (
          <Button asChild variant="secondary" className="mt-3 min-h-touch">
            <Link href={NOTES_COMPOSE_HREF}>记下第一句</Link>
          </Button>
        )}
      </HintCard>
    )
  )
}
