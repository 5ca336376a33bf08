interface ReplySuggestionsProps {
  items: readonly string[]
  onChoose: (text: string) => void
}

/** Ways to go on, while the field is empty. Choosing one writes it; sending stays with the user. */
export const ReplySuggestions = ({ items, onChoose }: ReplySuggestionsProps) => (
  <div role="group" aria-label="回复建议" className="mb-2 flex flex-wrap gap-2">
    {items.map((text) => (
      <button
        key={text}
        type="button"
        data-composer-focus-option
        // The field keeps the focus: the keyboard must not jump away and back.
        onPointerDown={(event) => event.preventDefault()}
        onClick={() => onChoose(text)}
        data-surface="raised"
        className="relative min-h-control-sm max-w-full rounded-full px-3.5 py-1 text-left text-sm after:absolute after:inset-x-0 after:top-1/2 after:h-touch after:-translate-y-1/2 after:content-['']"
      >
        {text}
      </button>
    ))}
  </div>
)
