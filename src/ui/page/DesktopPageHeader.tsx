import { ArrowLeft } from 'lucide-react'
import { createContext, useContext, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { HeaderBar } from './HeaderBar'
import { HeaderIconButton } from './HeaderIconButton'
import { HeaderTitle } from './HeaderTitle'

/** True inside a layout that has its own navigation beside the page: its pages need no back button. */
export const DesktopHeaderBackHidden = createContext(false)

interface DesktopPageHeaderProps {
  title?: ReactNode
  subtitle?: ReactNode
  /**
   * Marks the title with `data-sidebar-duplicate`, because the sidebar shows the same text. No style sheet uses this
   * mark yet, so the title stays visible.
   */
  hideTitleWithSidebar?: boolean
  onBack?: () => void
  backLabel?: string
  backAriaLabel?: string
  leading?: ReactNode
  /** Shown instead of the title. */
  center?: ReactNode
  actions?: ReactNode
  titleAlign?: 'auto' | 'center' | 'start'
  sticky?: boolean
  width?: HeaderWidth
  secondRow?: ReactNode
  className?: string
}

export type HeaderWidth = 'content' | 'panel'

/** The page header of windows from 768 px on. */
export function DesktopPageHeader(props: DesktopPageHeaderProps) {
  const { titleAlign = 'auto', sticky = false, width = 'content', onBack, leading } = props
  const isBackHidden = useContext(DesktopHeaderBackHidden)
  if (useLayoutMode().modeByWidth === 'phone') return null

  const hasBack = !!onBack && !isBackHidden
  const isCentered = titleAlign === 'center' || (titleAlign === 'auto' && hasBack && !leading)
  return (
    <DesktopHeaderFrame sticky={sticky} className={props.className}>
      {/* If the buttons leave too little room for the title, they wrap onto a second line. */}
      <div className={cn('relative flex min-h-header flex-wrap items-center gap-1', headerWidthClass(width))}>
        {hasBack && <BackButton onBack={onBack} label={props.backLabel} ariaLabel={props.backAriaLabel ?? '返回'} />}
        {leading}
        {props.center ? (
          <div className="min-w-0 grow basis-20">{props.center}</div>
        ) : (
          <div
            data-sidebar-duplicate={props.hideTitleWithSidebar ? 'title' : undefined}
            className={cn('min-w-0', isCentered ? 'pointer-events-none absolute inset-x-12' : 'grow basis-20')}
          >
            <HeaderTitle title={props.title} subtitle={props.subtitle} align={isCentered ? 'flow' : 'start'} />
          </div>
        )}
        {props.actions && <div className="-mr-2 ml-auto flex shrink-0 items-center gap-1">{props.actions}</div>}
      </div>
      {props.secondRow && <div className={headerWidthClass(width)}>{props.secondRow}</div>}
    </DesktopHeaderFrame>
  )
}

/** The container of a desktop header. It either sticks to the top of the page or scrolls away with the content. */
export function DesktopHeaderFrame(props: { sticky: boolean; className?: string; children: ReactNode }) {
  if (props.sticky) return <HeaderBar {...props} />
  return (
    <header
      data-surface="chrome"
      data-keep-clear
      data-sticky
      className={cn('peer/header relative shrink-0 pt-safe-top', props.className)}
    >
      {props.children}
    </header>
  )
}

export const headerWidthClass = (width: HeaderWidth): string =>
  cn('mx-auto max-w-page', width === 'panel' ? 'w-[calc(100%-2rem)]' : 'px-gutter')

function BackButton({ onBack, label, ariaLabel }: { onBack: () => void; label?: string; ariaLabel: string }) {
  if (!label)
    return (
      <HeaderIconButton ariaLabel={ariaLabel} onClick={onBack} className="-ml-2">
        <ArrowLeft />
      </HeaderIconButton>
    )
  return (
    <button
      type="button"
      onClick={() => onBack()}
      className="relative -ml-2 inline-flex h-9 shrink-0 items-center gap-1 rounded-inner px-2 text-sm transition-colors after:absolute after:inset-x-0 after:-inset-y-1 hover:bg-fill"
    >
      <ArrowLeft className="size-4.5" />
      {label}
    </button>
  )
}
