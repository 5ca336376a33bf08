import type { ReactNode, Ref, UIEvent } from 'react'
import { cn } from '@/ui/cn'
import { MIN_FULL_HEIGHT, FULL_HEIGHT, PageRoot } from './PageRoot'

interface PageLayoutProps {
  header?: ReactNode
  /** The page is as high as the window, and only the content below the header scrolls. */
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
      className={cn(fullHeight ? `pc-page-region overflow-hidden ${FULL_HEIGHT}` : MIN_FULL_HEIGHT, className)}
    >
      {header}
      <div
        ref={props.contentRef}
        onScroll={fullHeight ? markContentBelow : undefined}
        className={cn(
          'flex min-w-0 grow flex-col',
          // Only with `fullHeight` this column has a fixed height and can scroll. Otherwise the page scrolls, and with
          // these classes sticky elements inside the column would no longer stick to the window.
          fullHeight && 'min-h-0 overflow-y-auto overscroll-contain',
          // A fixed header covers the top of the page, so the content needs padding. Below a sticky header it needs none.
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

/** Marks the page as scrolled, so that a header outside of the scrolling column shows its lower border. */
const markContentBelow = ({ currentTarget: column }: UIEvent<HTMLElement>) =>
  column.parentElement?.toggleAttribute('data-content-below', column.scrollTop > 0)
