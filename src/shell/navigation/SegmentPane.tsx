import { memo, Suspense, type ComponentProps, type ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { Spinner } from '@/ui/page/Spinner'

interface SegmentPaneProps extends Omit<ComponentProps<'div'>, 'children'> {
  index: number
  isCurrent: boolean
  render: (index: number) => ReactNode
}

/** One of several panes of a page. Nothing works in it, and no key reaches it, while another one is on view. */
export const SegmentPane = ({ index, isCurrent, render, ...rest }: SegmentPaneProps) => (
  <div data-pane={index} data-active={isCurrent} aria-hidden={!isCurrent} inert={!isCurrent} {...rest}>
    <PageActivityProvider active={isCurrent} kind="segment">
      {/* Without it the whole page would go while a pane's code comes, and with it the swipe that pulls the pane in. */}
      <Suspense fallback={<Spinner className="mx-auto mt-24 text-muted-foreground" />}>
        <Content index={index} render={render} />
      </Suspense>
    </PageActivityProvider>
  </div>
)

const Content = memo(({ index, render }: Pick<SegmentPaneProps, 'index' | 'render'>) => render(index))
