import { memo, type ComponentProps, type ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'

interface SegmentPaneProps extends Omit<ComponentProps<'div'>, 'children'> {
  index: number
  isCurrent: boolean
  render: (index: number) => ReactNode
}

/** One of several panes of a page. Nothing works in it, and nobody reaches it, while another one is on view. */
export const SegmentPane = ({ index, isCurrent, render, ...rest }: SegmentPaneProps) => (
  <div data-pane={index} data-active={isCurrent} aria-hidden={!isCurrent} inert={!isCurrent} {...rest}>
    <PageActivityProvider active={isCurrent} kind="segment">
      <Content index={index} render={render} />
    </PageActivityProvider>
  </div>
)

const Content = memo(({ index, render }: Pick<SegmentPaneProps, 'index' | 'render'>) => render(index))
