import { cn } from '../cn'

const SIZES = {
  xs: 'h-5 px-2 text-2xs',
  sm: 'h-6.5 px-2.5 text-xs',
  md: 'h-control-sm px-3.5 text-sm',
}

interface TagChipProps {
  name: string
  onClick?: () => void
  className?: string
  showHash?: boolean
  size?: keyof typeof SIZES
}

export function TagChip({ name, onClick, className, showHash = true, size = 'sm' }: TagChipProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className={cn(
        'ui-control relative inline-flex max-w-full items-center rounded-full bg-fill whitespace-nowrap',
        "after:absolute after:inset-x-0 after:top-1/2 after:h-touch after:-translate-y-1/2 after:content-['']",
        onClick ? 'hover:bg-fill-hover' : 'cursor-default after:hidden',
        SIZES[size],
        className,
      )}
    >
      <span className="truncate">{showHash ? `#${name}` : name}</span>
    </button>
  )
}
