import { memo, Suspense, type ComponentProps, type ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { Spinner } from '@/ui/page/Spinner'

interface SegmentPaneProps extends Omit<ComponentProps<'div'>, 'children'> {
  index: number
  isCurrent: boolean
  render: (index: number) => ReactNode
}

/** One of several panes of a page. While another pane is shown, this one is inactive and can't get the focus. */
export const SegmentPane = ({ index, isCurrent, render, ...rest }: SegmentPaneProps) => (
  <div data-pane={index} data-active={isCurrent} aria-hidden={!isCurrent} inert={!isCurrent} {...rest}>
    <PageActivityProvider active={isCurrent} kind="segment">
      {/*
       * Without this boundary the whole page would show a fallback while the code of a pane is loading, and a swipe to
       * that pane would be interrupted.
       */}
      <Suspense fallback={<Spinner className="mx-auto mt-24 text-muted-foreground" />}>
        <Content index={index} render={render} />
      </Suspense>
    </PageActivityProvider>
  </div>
)

const Content = memo(({ index, render }: Pick<SegmentPaneProps, 'index' | 'render'>) => render(index))
