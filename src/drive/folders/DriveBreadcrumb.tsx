import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useLayoutEffect, useRef, type ComponentType } from 'react'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

interface DriveBreadcrumbProps {
  /** The path from the top level to the open folder. */
  breadcrumb: readonly { id: string; name: string }[]
  onNavigate: (folderId: string | null) => void
  /** Replaces the back button's default action, which opens the parent folder. */
  onGoUp?: () => void
  rootLabel?: string
  RootIcon?: ComponentType<{ size?: number }>
}

/** The path to the open folder. A click on a part of it opens that folder. */
export function DriveBreadcrumb(props: DriveBreadcrumbProps) {
  const { breadcrumb, onNavigate, onGoUp, rootLabel = '我的网盘', RootIcon = VelmorineDrive } = props
  const row = useRef<HTMLElement>(null)
  // If the path is too long, its end must be visible: the open folder.
  useLayoutEffect(() => {
    row.current!.scrollLeft = row.current!.scrollWidth
  }, [breadcrumb.length])
  const step =
    'flex h-9 shrink-0 items-center gap-1.5 text-muted-foreground hover:text-foreground aria-[current]:font-semibold aria-[current]:text-foreground'
  return (
    <nav
      ref={row}
      aria-label="目录"
      data-no-panel-swipe=""
      className="flex [scrollbar-width:none] items-center gap-1 overflow-x-auto overflow-y-hidden text-sm whitespace-nowrap"
    >
      {breadcrumb.length > 0 && (
        <HeaderIconButton
          ariaLabel="返回上一级"
          onClick={onGoUp ?? (() => onNavigate(breadcrumb.at(-2)?.id ?? null))}
          className="-ml-2 w-8"
        >
          <ChevronLeft />
        </HeaderIconButton>
      )}
      <button
        type="button"
        aria-current={!breadcrumb.length || undefined}
        onClick={() => onNavigate(null)}
        className={step}
      >
        <RootIcon size={18} />
        {rootLabel}
      </button>
      {breadcrumb.map(({ id, name }, at) => (
        <span key={id} className="flex shrink-0 items-center gap-1">
          <ChevronRight size={14} aria-hidden className="text-muted-foreground" />
          <button
            type="button"
            title={name}
            aria-current={at === breadcrumb.length - 1 || undefined}
            onClick={() => onNavigate(id)}
            className={step}
          >
            <span className="max-w-40 truncate">{name}</span>
          </button>
        </span>
      ))}
    </nav>
  )
}
