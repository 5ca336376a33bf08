import { X } from 'lucide-react'

interface TileRemoveButtonProps {
  label: string
  testId?: string
  disabled?: boolean
  onRemove: () => void
}

/** The remove button in the corner of a tile. A press on it neither opens nor drags the tile. */
export const TileRemoveButton = ({ label, testId, disabled, onRemove }: TileRemoveButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    title={label}
    aria-label={label}
    disabled={disabled}
    onPointerDown={(event) => event.stopPropagation()}
    onClick={onRemove}
    className="absolute -top-1.5 -right-1.5 grid size-5.5 place-items-center rounded-full border border-border bg-card after:absolute after:-inset-2 after:content-['']"
  >
    <X size={12} strokeWidth={2.5} aria-hidden />
  </button>
)
