/*
 * Renders the bar at the top of a subpage, or nothing in a layout mode other than phone. The
 * current path decides between two looks: a primary tab path gets a start-aligned title without a
 * back button, while other paths follow `titleLayout` and show the button if `onBack` is given. A
 * centred title depends on the two side boxes around it, and `children` takes the place of all
 * three parts.
 */
import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLocation } from 'wouter'
import { isPrimaryTabPath } from '@/core/pages/primaryTabs'
import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { HeaderBar } from './HeaderBar'
import { HeaderIconButton } from './HeaderIconButton'
import { HEADER_SIDE, HeaderTitle } from './HeaderTitle'
import { PageContainer, type PageWidth } from './PageContainer'

interface MobilePageHeaderProps {
  title?: ReactNode
  /** Must also work if the page was opened directly, as `navigateBack` does. */
  onBack?: () => void
  rightContent?: ReactNode
  sticky?: boolean
  showBackButton?: boolean
  className?: string
  maxWidth?: PageWidth
  titleLayout?: 'start' | 'center' | 'flow'
  /** Replaces the whole content of the bar. */
  children?: ReactNode
}

/** The header of subpages on phones. */
export function MobilePageHeader(props: MobilePageHeaderProps) {
  const { sticky = false, showBackButton = true, maxWidth = 'desktop', titleLayout = 'center', onBack } = props
  const [path] = useLocation()
  // Both hooks run before this return, so their order stays the same when the layout mode changes.
  if (useLayoutMode().modeByWidth !== 'phone') return null

  const isTab = isPrimaryTabPath(path)
  const isCentered = !isTab && titleLayout === 'center'
  // If the title isn't centred, the sides don't grow, and an empty one disappears together with
  // its flex gap. Beside a centred title an empty side has to stay, or the title would move off
  // the middle.
  const side = cn(HEADER_SIDE, !isCentered && 'grow-0 empty:hidden')

  return (
    <HeaderBar sticky={sticky} hasOfflineStrip className={props.className}>
      <PageContainer maxWidth={maxWidth} className="flex h-header items-center gap-1 px-1.5">
        {props.children ?? (
          <>
            <div className={side}>
              {!isTab && showBackButton && onBack && (
                <HeaderIconButton ariaLabel="返回" onClick={onBack}>
                  <ArrowLeft />
                </HeaderIconButton>
              )}
            </div>
            <HeaderTitle
              title={props.title}
              align={isTab ? 'start' : titleLayout}
              className={cn(isTab && 'pl-[calc(var(--gutter)-.375rem)] text-xl', isCentered && 'max-w-[200px]')}
            />
            <div className={cn(side, 'justify-end')}>{props.rightContent}</div>
          </>
        )}
      </PageContainer>
    </HeaderBar>
  )
}
