import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { ActionContextMenu, type ContextAction } from '@/ui/overlays/ActionContextMenu'
import { useChoosing, type Choice } from './ChosenFiles'
import { DRIVE_SELECT_ITEM_ATTR } from './dragSelect'
import { DriveSelectCircle } from './DriveSelectCircle'

interface DriveItemRowProps {
  id: string
  name: string
  meta: string
  onOpen: () => void
  /** Shown in a square of 44 px. */
  picture: ReactNode
  contextActions?: readonly ContextAction[]
  choice?: Choice
}

/** A file in a `ListGroup`. */
export function DriveItemRow(props: DriveItemRowProps) {
  const { id, name, meta, onOpen, picture, contextActions = [], choice = 'together' } = props
  const { isChosen, toggle } = useChoosing(id, choice)
  return (
    <div
      data-list-row-id={id}
      data-in-place={choice === 'alone' || undefined}
      {...(choice !== 'alone' && toggle && { [DRIVE_SELECT_ITEM_ATTR]: id })}
      className={cn(
        'relative flex min-h-row items-center transition-colors before:absolute before:top-0 before:right-0 before:left-18 before:h-px before:bg-border first:before:hidden',
        isChosen ? 'bg-primary-soft' : 'hover:bg-fill',
      )}
    >
      <ActionContextMenu actions={contextActions}>
        <button
          type="button"
          onClick={onOpen}
          className="flex min-w-0 grow items-center gap-3 py-2 pl-4 text-left -outline-offset-2"
        >
          <span className="relative grid size-11 shrink-0 place-items-center overflow-hidden rounded-inner bg-fill text-primary [&>svg]:size-5 [&>svg]:stroke-[1.5]">
            {picture}
          </span>
          <span className="min-w-0">
            <span className="block truncate md:text-sm">{name}</span>
            <span className="block truncate text-xs text-muted-foreground tabular-nums">{meta}</span>
          </span>
        </button>
        {toggle && <DriveSelectCircle selected={isChosen} onClick={toggle} name={name} className="mr-4 ml-3" />}
      </ActionContextMenu>
    </div>
  )
}
