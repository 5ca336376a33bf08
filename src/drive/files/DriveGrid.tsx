import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { useChoosing, type Choice } from './ChosenFiles'
import { DRIVE_SELECT_ITEM_ATTR } from './dragSelect'
import { DriveSelectCircle } from './DriveSelectCircle'

export const DriveGrid = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-4 gap-x-2 gap-y-3 @md:grid-cols-5 @2xl:grid-cols-6">{children}</div>
)

interface DriveGridCardProps {
  id: string
  /** Accessible name, also shown below the tile if `hasCaption`. */
  name: string
  meta?: ReactNode
  /** A short description. */
  text?: string
  onOpen: () => void
  /** Fills the tile. */
  picture: ReactNode
  /** The tile shows a photo, on which the selection circle needs a background. */
  isPhoto?: boolean
  hasCaption?: boolean
  choice?: Choice
  /** Aspect ratio (width / height), if the tile isn't square. */
  ratio?: number
  /** Adds a border, for grids of a few large tiles. */
  isFramed?: boolean
}

/** A tile with the file's name and one line of details below it. */
export function DriveGridCard(props: DriveGridCardProps) {
  const { id, name, meta, text, onOpen, picture, isPhoto, hasCaption = true, choice = 'together', ratio = 1 } = props
  const { isFramed = false } = props
  const { isChosen, toggle } = useChoosing(id, choice)
  return (
    <div
      data-in-place={choice === 'alone' || undefined}
      {...(choice !== 'alone' && toggle && { [DRIVE_SELECT_ITEM_ATTR]: id })}
      className="relative min-w-0"
    >
      <button
        type="button"
        onClick={onOpen}
        aria-label={hasCaption ? undefined : name}
        className={cn(
          'block w-full text-left select-none [-webkit-touch-callout:none]',
          isFramed ? 'rounded-card border border-border bg-card pb-2' : 'rounded-inner',
        )}
      >
        <span
          style={{ aspectRatio: ratio }}
          className={cn(
            'relative grid place-items-center overflow-hidden bg-fill text-primary [&>svg]:size-6.5 [&>svg]:stroke-[1.5]',
            isFramed ? 'rounded-t-card' : 'rounded-inner',
            isChosen &&
              'after:absolute after:inset-0 after:rounded-inner after:shadow-[inset_0_0_0_2px_var(--primary)]',
          )}
        >
          {picture}
        </span>
        {hasCaption && (
          <span className={cn('block', isFramed && 'px-3')}>
            <span
              title={name}
              className={cn(
                'mt-1.5 text-xs leading-4 tablet:text-sm tablet:leading-5',
                isFramed ? 'line-clamp-2 wrap-anywhere' : 'block truncate',
              )}
            >
              {name}
            </span>
            {text && <span className="line-clamp-2 text-2xs text-muted-foreground tablet:text-xs">{text}</span>}
            <span className="block h-4 truncate text-2xs text-muted-foreground tabular-nums tablet:h-4.5 tablet:text-xs">
              {meta}
            </span>
          </span>
        )}
      </button>
      {toggle && (
        <DriveSelectCircle
          selected={isChosen}
          onClick={toggle}
          name={name}
          variant={isPhoto ? 'overlay' : 'plain'}
          className={isFramed ? 'absolute top-2 right-2 size-5.5' : 'absolute top-1 right-1'}
        />
      )}
    </div>
  )
}
