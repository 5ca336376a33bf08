import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { useComposerDock } from '../dock/ComposerDockContext'

interface ComposerDockProps {
  /** Height of a soft keyboard that covers the page, in pixels. */
  keyboardInset?: number
  hasSidebarOffset?: boolean
  /** The page has no tab bar, so the composer is at the very bottom. */
  dockInline?: boolean
  dockMode?: 'fixed' | 'inline'
  contentClassName?: string
  children: ReactNode
}

const CONTENT = 'mx-auto w-full max-w-page'

/** Fixes the composer to the bottom of the page and reports how much of the page it covers. */
export function ComposerDock({
  keyboardInset = 0,
  hasSidebarOffset = true,
  dockInline = false,
  dockMode = 'fixed',
  contentClassName,
  children,
}: ComposerDockProps) {
  const dock = useRef<HTMLDivElement>(null)
  const setCover = useComposerDock()?.setCover

  useLayoutEffect(() => {
    const element = dock.current
    if (!element || !setCover || dockMode === 'inline') return
    const measure = () => {
      // While the attachment menu slides in or out, the page keeps its bottom padding. Otherwise the messages would
      // move during the animation.
      if (document.documentElement.dataset.chatAttach === 'dragging') return
      const { height } = element.getBoundingClientRect()
      if (height >= 1) setCover(Math.max(1, Math.round(height + parseFloat(getComputedStyle(element).bottom || '0'))))
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    // The dock moves when the tab bar below it appears or disappears.
    const marks = new MutationObserver(measure)
    marks.observe(document.documentElement, {
      attributeFilter: ['data-mobile-tabbar', 'data-mobile-tabbar-keyboard', 'data-chat-attach'],
    })
    window.addEventListener('resize', measure)
    return () => {
      sizes.disconnect()
      marks.disconnect()
      window.removeEventListener('resize', measure)
    }
  }, [setCover, dockMode, keyboardInset])

  if (dockMode === 'inline')
    return (
      <div data-chat-dock="inline" className="group/dock w-full px-gutter py-2">
        <div className={cn(CONTENT, contentClassName)}>{children}</div>
      </div>
    )
  return (
    <div
      ref={dock}
      data-chat-keyboard-dock
      data-chat-dock="panel"
      style={{ marginBottom: keyboardInset || undefined }}
      className={cn(
        'group/dock pointer-events-none fixed inset-x-0 z-overlay px-gutter pt-6 pb-2 tablet:pt-8 tablet:pb-5',
        // The page's content fades out where it scrolls behind the composer.
        'bg-linear-to-b from-transparent to-background to-[1.5rem] tablet:to-[2rem]',
        dockInline ? 'bottom-safe-bottom' : 'bottom-(--mobile-tabbar-height)',
        // The width in `contentClassName` already leaves space at both sides, so no padding is needed.
        contentClassName && 'tablet:px-0',
        hasSidebarOffset && 'tablet:right-(--pane-w) tablet:left-(--sidebar-w)',
      )}
    >
      <div
        className={cn(
          'pointer-events-auto',
          CONTENT,
          'tablet:max-w-[calc(var(--content-max-w)-4rem)]',
          contentClassName,
        )}
      >
        {children}
      </div>
    </div>
  )
}
