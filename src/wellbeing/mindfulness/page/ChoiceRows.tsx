/*
 * Renders options as a radio group and reports the id of a pressed row. It keeps no selection of
 * its own: the caller must pass the new `chosenId` back for the check mark to move.
 */
import { Check } from 'lucide-react'
import { cn } from '@/ui/cn'

interface ChoiceRowsProps {
  label: string
  options: readonly { id: string; name: string; icon?: string }[]
  /**
   * An id that matches no option, or undefined, leaves all rows unchecked.
   */
  chosenId: string | undefined
  /**
   * Also called when the row that is already selected is pressed.
   */
  onChoose: (id: string) => void
}

/** A list of options of which one is selected, for use in a sheet. */
export const ChoiceRows = ({ label, options, chosenId, onChoose }: ChoiceRowsProps) => (
  <div role="radiogroup" aria-label={label} className="-mx-2 grid">
    {options.map(({ id, name, icon }) => (
      <button
        key={id}
        type="button"
        role="radio"
        aria-checked={id === chosenId}
        onClick={() => onChoose(id)}
        className={cn(
          'ui-control flex min-h-row items-center gap-3 rounded-control px-3 text-left hover:bg-fill',
          id === chosenId && 'font-semibold',
        )}
      >
        {icon && <span aria-hidden>{icon}</span>}
        <span className="min-w-0 grow truncate">{name}</span>
        {id === chosenId && <Check size={20} aria-hidden className="text-primary" />}
      </button>
    ))}
  </div>
)
