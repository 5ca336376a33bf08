import { useState, type ReactNode } from 'react'
import { BottomSheet } from '../overlays/BottomSheet'

export interface ActionMenuItem {
  id: string
  icon: ReactNode
  label: string
  description?: string
  onSelect: () => void
}

interface ActionMenuSheetProps {
  sheetTitle: string
  items: readonly ActionMenuItem[]
  /** Renders the button that opens the sheet, or a whole page that contains this button. */
  renderTrigger: (open: () => void) => ReactNode
}

/** A sheet with a few actions. Each can have a description. */
export function ActionMenuSheet({ sheetTitle, items, renderTrigger }: ActionMenuSheetProps) {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      {renderTrigger(() => setOpen(true))}
      <BottomSheet open={isOpen} onClose={() => setOpen(false)} title={sheetTitle}>
        <div role="group" aria-label={sheetTitle} className="-mx-2 grid">
          {items.map(({ id, icon, label, description, onSelect }) => (
            <button
              key={id}
              type="button"
              onClick={() => {
                // Closes the sheet first, because the action may leave the page.
                setOpen(false)
                onSelect()
              }}
              className="ui-control flex min-h-row w-full items-center gap-3 rounded-control px-2 py-2 text-left hover:bg-fill"
            >
              <span className="grid size-9 shrink-0 place-items-center rounded-inner bg-primary-soft text-primary [&_svg]:size-4.5">
                {icon}
              </span>
              <span className="min-w-0">
                <span className="block truncate">{label}</span>
                {description && <span className="block truncate text-xs text-muted-foreground">{description}</span>}
              </span>
            </button>
          ))}
        </div>
      </BottomSheet>
    </>
  )
}
