import type { MouseEvent } from 'react'
import { useLocation } from 'wouter'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

const SIZES = {
  xs: 'h-5 px-2 text-2xs',
  sm: 'h-6.5 px-2.5 text-xs',
  md: 'h-control-sm px-3.5 text-sm',
}

interface TagChipProps {
  name: string
  /** Replaces the default action, which searches for everything with this tag. */
  onClick?: (event: MouseEvent) => void
  className?: string
  showHash?: boolean
  size?: keyof typeof SIZES
}

export function TagChip({ name, onClick, className, showHash = true, size = 'sm' }: TagChipProps) {
  const [, navigate] = useLocation()
  const searchTag = (event: MouseEvent) => {
    // Otherwise the card around the tag would open as well.
    event.stopPropagation()
    navigate(`/search?q=${encodeURIComponent(name)}`)
  }
  return (
    <button
      type="button"
      data-card-control="compact"
      onClick={onClick ?? searchTag}
      className={cn(
        'ui-control inline-flex max-w-full items-center rounded-full bg-fill whitespace-nowrap hover:bg-fill-hover',
        TOUCH_AREA,
        SIZES[size],
        className,
      )}
    >
      <span className="truncate">{showHash ? `#${name}` : name}</span>
    </button>
  )
}
