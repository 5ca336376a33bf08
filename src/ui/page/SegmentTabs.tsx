import type { LucideIcon } from 'lucide-react'
import { useEffect, useRef, type KeyboardEvent } from 'react'
import { cn } from '@/ui/cn'

export interface SegmentTab<Id extends string = string> {
  id: Id
  label: string
  /** The number of items in the segment. */
  count?: number
  icon?: LucideIcon
}

export interface SegmentTabsProps<Id extends string = string> {
  items: readonly SegmentTab<Id>[]
  activeId: Id
  onChange: (id: Id) => void
  ariaLabel: string
  /** Segments with something new, which are marked by a dot. The active segment never has one. */
  dots?: Partial<Record<Id, boolean>>
  className?: string
}

/** The text tabs of a page's segments. For two or three modes of one view use a `SegmentedControl`. */
export function SegmentTabs<Id extends string>(props: SegmentTabsProps<Id>) {
  const { items, activeId, onChange, ariaLabel, dots, className } = props
  const strip = useRef<HTMLDivElement>(null)

  useEffect(() => {
    const tab = strip.current?.querySelector<HTMLElement>('[aria-selected="true"]')
    // Not scrollIntoView: that would move the page as well.
    if (tab && strip.current)
      strip.current.scrollLeft = tab.offsetLeft - (strip.current.clientWidth - tab.offsetWidth) / 2
  }, [activeId])

  useEffect(() => {
    const element = strip.current!
    // The mouse wheel scrolls the tabs sideways, because a mouse has no other way to reach hidden ones. React's own
    // wheel listeners are passive and can't call `preventDefault`, so the page would scroll too.
    const turn = (event: WheelEvent) => {
      const { deltaX, deltaY } = event
      if (element.scrollWidth <= element.clientWidth || Math.abs(deltaY) <= Math.abs(deltaX) || event.ctrlKey) return
      event.preventDefault()
      element.scrollLeft += deltaY
    }
    element.addEventListener('wheel', turn, { passive: false })
    return () => element.removeEventListener('wheel', turn)
  }, [])

  const moveByKey = (event: KeyboardEvent) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    const next = step && items[items.findIndex((item) => item.id === activeId) + step]
    if (!next) return
    event.preventDefault()
    onChange(next.id)
    strip.current?.querySelectorAll<HTMLElement>('[role="tab"]')[items.indexOf(next)]?.focus()
  }

  return (
    <div
      ref={strip}
      role="tablist"
      data-keep-clear
      aria-label={ariaLabel}
      onKeyDown={moveByKey}
      className={cn(
        'relative flex [scrollbar-width:none] gap-6 overflow-x-auto max-[360px]:gap-4 [&::-webkit-scrollbar]:hidden',
        className,
      )}
    >
      {items.map(({ id, label, count, icon: Icon }) => {
        const isActive = id === activeId
        const hasNews = !isActive && !!dots?.[id]
        return (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={isActive}
            aria-label={hasNews ? `${label}，有更新` : count === undefined ? undefined : `${label}，${count} 条`}
            tabIndex={isActive ? 0 : -1}
            onClick={() => onChange(id)}
            className={cn(
              'relative h-touch shrink-0 whitespace-nowrap before:absolute before:inset-y-0 before:-inset-x-1.5 -outline-offset-2 transition-colors',
              isActive
                ? 'font-semibold after:absolute after:bottom-1 after:left-1/2 after:h-[3px] after:w-4 after:-translate-x-1/2 after:rounded-full after:bg-primary'
                : 'text-muted-foreground hover:text-foreground',
            )}
          >
            {Icon && <Icon size={16} aria-hidden className="mr-1.5 inline align-[-3px]" />}
            {label}
            {count !== undefined && (
              <small className="ml-1 text-xs font-normal text-muted-foreground tabular-nums">{count}</small>
            )}
            {hasNews && (
              <span
                data-testid={`segment-dot-${id}`}
                className="absolute top-2.5 -right-1.5 size-1.5 rounded-full bg-badge"
              >
                <span className="sr-only">有更新</span>
              </span>
            )}
          </button>
        )
      })}
    </div>
  )
}
