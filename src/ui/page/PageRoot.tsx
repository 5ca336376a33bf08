import { createContext, useContext, type ComponentPropsWithRef } from 'react'
import { cn } from '@/ui/cn'

const InsidePage = createContext(false)

/** The element that the theme paints as a page. It is the window's main landmark, unless a page embeds another. */
export function PageRoot({ className, ...rest }: ComponentPropsWithRef<'div'>) {
  const Element = useContext(InsidePage) ? 'div' : 'main'
  return (
    <InsidePage value={true}>
      <Element data-theme-page {...rest} className={cn('relative flex flex-col', className)} />
    </InsidePage>
  )
}

/** As high as the window below the strip that tells of a lost link, also where a web view knows no dynamic height. */
export const FULL_HEIGHT =
  'h-[calc(100vh-var(--offline-strip-height,0px))] supports-[height:100dvh]:h-[calc(100dvh-var(--offline-strip-height,0px))]'
export const AT_LEAST_FULL_HEIGHT =
  'min-h-[calc(100vh-var(--offline-strip-height,0px))] supports-[height:100dvh]:min-h-[calc(100dvh-var(--offline-strip-height,0px))]'
