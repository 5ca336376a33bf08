import type { ReactNode, Ref, UIEvent } from 'react'
import { cn } from '@/ui/cn'
import { AT_LEAST_FULL_HEIGHT, FULL_HEIGHT, PageRoot } from './PageRoot'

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
    <PageRoot
      ref={props.rootRef}
      className={cn(fullHeight ? `pc-page-region overflow-hidden ${FULL_HEIGHT}` : AT_LEAST_FULL_HEIGHT, className)}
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
    </PageRoot>
  )
}

/** Gives a header that stays outside of the scrolling its hairline. */
const markContentBelow = ({ currentTarget: column }: UIEvent<HTMLElement>) =>
  column.parentElement?.toggleAttribute('data-content-below', column.scrollTop > 0)
