import { createContext, useContext, type ComponentPropsWithRef } from 'react'
import { cn } from '@/ui/cn'

const InsidePage = createContext(false)

/**
 * The root element of a page, styled by the theme. It is the `main` landmark, unless the page is embedded in another
 * one.
 */
export function PageRoot({ className, ...rest }: ComponentPropsWithRef<'div'>) {
  const Element = useContext(InsidePage) ? 'div' : 'main'
  return (
    <InsidePage value={true}>
      <Element data-theme-page {...rest} className={cn('relative flex flex-col', className)} />
    </InsidePage>
  )
}

/** The height of the window without the offline strip. Web views that don't know `dvh` use `vh`. */
export const FULL_HEIGHT =
  'h-[calc(100vh-var(--offline-strip-height,0px))] supports-[height:100dvh]:h-[calc(100dvh-var(--offline-strip-height,0px))]'
export const MIN_FULL_HEIGHT =
  'min-h-[calc(100vh-var(--offline-strip-height,0px))] supports-[height:100dvh]:min-h-[calc(100dvh-var(--offline-strip-height,0px))]'
