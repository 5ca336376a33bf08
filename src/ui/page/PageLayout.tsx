import type { ReactNode, Ref, UIEvent } from 'react'
import { cn } from '@/ui/cn'

interface PageLayoutProps {
  header?: ReactNode
  /** The page is as high as the window and scrolls inside, under a header that stays. */
  fullHeight?: boolean
  /** For pages that make room for a fixed header themselves. */
  noPadding?: boolean
  className?: string
  contentClassName?: string
  contentRef?: Ref<HTMLDivElement>
  rootRef?: Ref<HTMLDivElement>
  children?: ReactNode
}

export function PageLayout(props: PageLayoutProps) {
  const { header, fullHeight = false, noPadding = false, className, contentClassName, children } = props
  return (
    <div
      ref={props.rootRef}
      data-theme-page
      className={cn(
        'relative flex flex-col',
        fullHeight
          ? 'pc-page-region h-screen overflow-hidden supports-[height:100dvh]:h-dvh'
          : 'min-h-screen supports-[height:100dvh]:min-h-dvh',
        className,
      )}
    >
      {header}
      <div
        ref={props.contentRef}
        onScroll={fullHeight ? markContentBelow : undefined}
        className={cn(
          'flex min-w-0 grow flex-col',
          // Without a height of its own the column would never scroll, only keep sticky bars from sticking.
          fullHeight && 'min-h-0 overflow-y-auto overscroll-contain',
          // A fixed header lies over the page; a sticky one has its own place in it.
          header &&
            !noPadding &&
            'max-md:pt-[calc(var(--header-height)+var(--safe-area-top))] max-md:peer-data-sticky/header:pt-0',
          contentClassName,
        )}
      >
        {children}
      </div>
    </div>
  )
}

/** Gives a header that stays outside of the scrolling its hairline. */
const markContentBelow = ({ currentTarget: column }: UIEvent<HTMLElement>) =>
  column.parentElement?.toggleAttribute('data-content-below', column.scrollTop > 0)
