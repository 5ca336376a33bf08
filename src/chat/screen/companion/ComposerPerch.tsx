import { Suspense } from 'react'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import type { ConversationCompanionProps } from './ConversationCompanion'

const ConversationCompanion = lazyOrElse<ConversationCompanionProps>(
  async () => (await import('./ConversationCompanion')).ConversationCompanion,
)

/** The companion's place on a composer. It comes after the page, and without it nothing is missing. */
export const ComposerPerch = (props: ConversationCompanionProps) => (
  <Suspense>
    <ConversationCompanion {...props} />
  </Suspense>
)
