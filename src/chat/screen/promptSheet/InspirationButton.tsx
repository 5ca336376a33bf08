import { Lightbulb } from 'lucide-react'

/** Stands beside a composer whose page has ideas. */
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
