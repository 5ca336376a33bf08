import { Lightbulb } from 'lucide-react'

/** The button beside a composer that opens the page's ideas. */
export const InspirationButton = ({ onClick }: { onClick: () => void }) => (
  <button
    type="button"
    aria-label="灵感"
    title="灵感"
    aria-haspopup="dialog"
    onClick={onClick}
    data-surface="raised"
    className="ui-control grid size-12 shrink-0 place-items-center rounded-full"
  >
    <Lightbulb size={20} aria-hidden />
  </button>
)
