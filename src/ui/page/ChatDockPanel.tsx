import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'

interface ChatDockPanelProps {
  className?: string
  /** Classes for the panel that contains the children in wide windows. */
  panelClassName?: string
  children: ReactNode
}

/**
 * A row of actions at the bottom of the window, above the tab bar and beside the sidebar. Other elements find it by
 * `data-chat-dock`, to keep clear of it.
 */
export function ChatDockPanel({ className, panelClassName, children }: ChatDockPanelProps) {
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  return (
    <div
      data-chat-dock="panel"
      data-surface={isPhone ? 'chrome' : undefined}
      className={cn(
        'fixed inset-x-0 bottom-[max(0px,calc(var(--mobile-tabbar-height)-var(--safe-area-bottom)))] z-float pt-2 pb-[max(var(--safe-area-bottom),8px)]',
        'tablet:right-(--pane-w) tablet:left-(--sidebar-w)',
        isPhone ? 'border-t' : 'pointer-events-none',
        className,
      )}
    >
      {isPhone ? (
        children
      ) : (
        <div
          data-surface="overlay"
          className={cn(
            'pointer-events-auto mx-auto mb-2 w-[calc(100%-2rem)] max-w-page rounded-panel',
            panelClassName,
          )}
        >
          {children}
        </div>
      )}
    </div>
  )
}
