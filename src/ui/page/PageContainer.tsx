import type { ComponentPropsWithRef } from 'react'
import { cn } from '@/ui/cn'

const MAX_WIDTHS = {
  /** The width of the shell's content column. Most pages use it. */
  desktop: 'max-w-page',
  content: 'max-w-[36rem]',
  narrow: 'max-w-[28rem]',
  wide: 'max-w-[42rem]',
  full: 'max-w-none',
}

export type PageWidth = keyof typeof MAX_WIDTHS

interface PageContainerProps extends ComponentPropsWithRef<'div'> {
  maxWidth?: PageWidth
}

/** The centred column of a page. It lines up with the header's title and buttons. */
export function PageContainer({ maxWidth = 'content', className, ...rest }: PageContainerProps) {
  return <div {...rest} className={cn('mx-auto w-full px-gutter', MAX_WIDTHS[maxWidth], className)} />
}

PageContainer.displayName = 'PageContainer'
