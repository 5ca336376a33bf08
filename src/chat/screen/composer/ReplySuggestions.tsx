import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'

interface ReplySuggestionsProps {
  items: readonly string[]
  onChoose: (text: string) => void
}

/** Ways to go on, while the field is in use and empty. Choosing one writes it; sending stays with the user. */
export const ReplySuggestions = ({ items, onChoose }: ReplySuggestionsProps) => (
  <div
    role="group"
    aria-label="回复建议"
    data-passing
    className="mb-2 hidden flex-wrap gap-2 group-has-[textarea:focus]/dock:flex focus-within:flex"
  >
    {items.map((text) => (
      <button
        key={text}
        type="button"
        data-composer-focus-option
        // The field keeps the focus: the keyboard must not jump away and back.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => onChoose(text)}
        data-surface="raised"
        className={cn(TOUCH_AREA, 'min-h-control-sm max-w-full rounded-full px-3.5 py-1 text-left text-sm')}
      >
        {text}
      </button>
    ))}
  </div>
)
