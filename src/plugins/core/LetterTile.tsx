import { cn } from '@/ui/cn'

/** The first letter of a name, where there is no picture. */
export const LetterTile = ({
  name,
  otherwise,
  isLarge = false,
}: {
  name: string
  otherwise: string
  isLarge?: boolean
}) => (
  <span
    aria-hidden
    className={cn(
      'grid shrink-0 place-items-center bg-(--theme-icon-tile) font-semibold',
      isLarge ? 'size-11 rounded-control' : 'size-8.5 rounded-inner',
    )}
  >
    {Array.from(name.trim())[0] ?? otherwise}
  </span>
)
