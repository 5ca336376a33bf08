import { Suspense, useState } from 'react'
import { useDiaryPaneOpen } from '@/chat/screen/dock/useDiaryPaneOpen'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import type { PageComposerStageProps } from './PageComposerStage'

interface PageComposerProps extends PageComposerStageProps {
  hidden?: boolean
  /** Shows the composer in wide windows too. */
  showOnDesktop?: boolean
}

/** Loaded after the page. */
const PageComposerStage = lazyWithFallback<PageComposerStageProps>(
  async () => (await import('./PageComposerStage')).PageComposerStage,
)

/**
 * A composer on a page, for messages to the assistant. Sending one opens the chat, where the conversation continues.
 */
export function PageComposer({ hidden = false, showOnDesktop = false, ...stage }: PageComposerProps) {
  const isInline = stage.dockMode === 'inline'
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  const isDiaryBeside = useDiaryPaneOpen()
  const isShown = !hidden && (isInline || (!isDiaryBeside && (isPhone || showOnDesktop)))
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
  if (!wasShown) return null
  return (
    // Hidden instead of unmounted, so that the attachments are still there when the composer is shown again.
    <div data-cmp="PageComposer" data-no-panel-swipe hidden={!isShown}>
      <Suspense>
        <PageComposerStage {...stage} />
      </Suspense>
    </div>
  )
}
