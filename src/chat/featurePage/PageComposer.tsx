import { Suspense, useState } from 'react'
import { useDiaryPaneOpen } from '@/chat/screen/dock/useDiaryPaneOpen'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import type { PageComposerStageProps } from './PageComposerStage'

interface PageComposerProps extends PageComposerStageProps {
  hidden?: boolean
  /** Stands on wide windows too. */
  showOnDesktop?: boolean
}

/** Its code comes after the page. */
const PageComposerStage = lazyOrElse<PageComposerStageProps>(
  async () => (await import('./PageComposerStage')).PageComposerStage,
)

/** Where one asks the assistant about a page without leaving it first. The conversation goes on in the chat. */
export function PageComposer({ hidden = false, showOnDesktop = false, ...stage }: PageComposerProps) {
  const isInline = stage.dockMode === 'inline'
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  const isDiaryBeside = useDiaryPaneOpen()
  const isShown = !hidden && (isInline || (!isDiaryBeside && (isPhone || showOnDesktop)))
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
  if (!wasShown) return null
  return (
    // Hidden, not removed: what waits to be sent is still there afterwards.
    <div data-cmp="PageComposer" data-no-panel-swipe hidden={!isShown}>
      <Suspense>
        <PageComposerStage {...stage} />
      </Suspense>
    </div>
  )
}
