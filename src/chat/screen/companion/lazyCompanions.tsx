import { Suspense, type ComponentType } from 'react'
import type { ComposerCompanionProps } from '@/companion/stage/ComposerCompanion'
import { whenIdle } from '@/core/activity/whenIdle'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { useComposer } from '../composer/ComposerContext'
import type { ConversationCompanionProps } from './ConversationCompanion'

const MAX_WAIT_MS = 3_000

/** Loads a companion once the page is idle. If its code can't be loaded, nothing is shown. */
function lazyWhenIdle<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  const Companion = lazyWithFallback(async () => {
    await whenIdle(MAX_WAIT_MS)
    return load()
  })
  return (props: Props) => (
    <Suspense>
      <Companion {...props} />
    </Suspense>
  )
}

/** The companion at the composer of a conversation. */
export const LazyConversationCompanion = lazyWhenIdle<ConversationCompanionProps>(
  async () => (await import('./ConversationCompanion')).ConversationCompanion,
)

const PageCompanion = lazyWhenIdle<ComposerCompanionProps>(
  async () => (await import('@/companion/stage/ComposerCompanion')).ComposerCompanion,
)

/** The companion at the composer of a feature page. */
export const LazyPageCompanion = (props: ComposerCompanionProps) => (
  <PageCompanion {...props} {...(useComposer().isTranscribing && { action: 'think' })} />
)
