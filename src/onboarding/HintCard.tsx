import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'

interface HintCardProps {
  page: string
  title: string
  body: string
  /** The button or link that does what the hint suggests. */
  children: ReactNode
}

/** A hint for new users. Once closed, it never comes back. */
export const HintCard = ({ page, title, body, children }: HintCardProps) => (
  <PageContainer maxWidth="desktop" className="py-3">
    <Surface as="aside" aria-label="使用建议" className="relative rounded-card p-card">
      <h2 className="pr-9 text-sm font-semibold">{title}</h2>
      <p className="mt-1 text-sm text-pretty text-muted-foreground tablet:pr-9">{body}</p>
      {children}
      <HeaderIconButton
        ariaLabel="不再显示这条建议"
        onClick={() => useOnboardingStore.getState().dismissHint(page)}
        className="absolute top-2 right-2 text-muted-foreground"
      >
        <X />
      </HeaderIconButton>
    </Surface>
  </PageContainer>
)
