import { Check } from 'lucide-react'
import { cn } from '@/ui/cn'
import { SELECT_HANDLE_ATTR } from './dragSelect'

interface DriveSelectCircleProps {
  selected: boolean
  onClick: () => void
  /** Name of the file, for the accessible label. */
  name: string
  /** `overlay` has its own background, for use on pictures. */
  variant?: 'plain' | 'overlay'
  className?: string
}

/** Selects a file. The user can also press and hold the circle, and then drag over other files to select them. */
export const DriveSelectCircle = ({
  selected,
  onClick,
  name,
  variant = 'plain',
  className,
}: DriveSelectCircleProps) => (
  <button
    type="button"
    aria-label={`${name} 选择`}
    aria-pressed={selected}
    {...{ [SELECT_HANDLE_ATTR]: '' }}
    onClick={(event) => {
      event.stopPropagation()
      onClick()
    }}
    className={cn(
      'relative grid size-4 shrink-0 place-items-center rounded-full select-none [-webkit-touch-callout:none] after:absolute',
      // On a small tile the touch target is limited, so a tap in the middle of the tile still opens the file.
      variant === 'overlay'
        ? 'after:-top-1.5 after:-right-1.5 after:size-[min(2.5rem,14cqw-0.5rem)]'
        : 'after:-inset-3',
      selected
        ? 'bg-primary text-primary-foreground'
        : variant === 'overlay'
          ? 'bg-black/30 shadow-[inset_0_0_0_1.25px_rgb(255_255_255/.85)]'
          : 'shadow-[inset_0_0_0_1.5px_var(--input)]',
      className,
    )}
  >
    {selected && <Check aria-hidden className="size-2.5" strokeWidth={3.5} />}
  </button>
)
