import { X } from 'lucide-react'
import { Link } from 'wouter'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { JOURNEY_HINTS, shouldShowHint, type JourneyHintPage } from './journeyHints'

/** Tells a new user once what a page is for. Closed or followed, it never comes back. */
export function JourneyHint({ page }: { page: JourneyHintPage }) {
  const isShown = useOnboardingStore((state) => shouldShowHint(state, page))
  const result = useOnboardingStore((state) => state.userPreferences.result)
  if (!isShown) return null
  const { title, body, action, href } = JOURNEY_HINTS[page]
  const dismiss = () => useOnboardingStore.getState().dismissHint(page)
  return (
    <PageContainer maxWidth="desktop" className="py-3">
      <Surface as="aside" aria-label="使用建议" className="relative rounded-card p-card">
        <h2 className="pr-9 text-sm font-semibold">{title}</h2>
        <p className="mt-1 text-sm text-pretty text-muted-foreground tablet:pr-9">{body}</p>
        {page === 'assistant' && !result ? (
          <Button asChild variant="secondary" className="mt-3 min-h-touch">
            <Link href={href}>{action}</Link>
          </Button>
        ) : (
          <Button asChild variant="link" size="sm" className="mt-1.5 -mb-1.5 -ml-2">
            {page === 'assistant' && result ? (
              <Link href={result.href}>查看我的第一份成果</Link>
            ) : (
              <Link href={href} onClick={dismiss}>
                {action}
              </Link>
            )}
          </Button>
        )}
        <HeaderIconButton
          ariaLabel="不再显示这条建议"
          onClick={dismiss}
          className="absolute top-2 right-2 text-muted-foreground"
        >
          <X />
        </HeaderIconButton>
      </Surface>
    </PageContainer>
  )
}
