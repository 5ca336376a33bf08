import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { PageContainer } from '@/ui/page/PageContainer'
import { useComposerDockPadding } from '../dock/ComposerDockContext'

interface MessageColumnProps {
  /** Replaces the padding above the first message. */
  className?: string
  children: ReactNode
}

/** The column of a chat's messages, with room for the header and the composer, which cover its ends. */
export const MessageColumn = ({ className, children }: MessageColumnProps) => (
  // `ChatScroll` observes the size of this element. A `ResizeObserver` doesn't notice when an element's own padding
  // changes, so the padding is on the element inside.
  <div className="flex min-h-full">
    <PageContainer
      maxWidth="desktop"
      style={useComposerDockPadding('12rem')}
      className={cn(
        'flex min-w-0 flex-col justify-end gap-2.5',
        className ?? 'pt-[calc(var(--header-height)+var(--safe-area-top)+0.75rem)] md:pt-6',
      )}
    >
      {children}
    </PageContainer>
  </div>
)
