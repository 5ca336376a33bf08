/** Elements for a single figure: a number, a progress bar, a rating. */
import { ProgressBar } from '@/ui/page/ProgressBar'
import type { UiElement } from '../catalog/ChatUiCatalog'

/** Several metrics in a row share its width. */
export const Metric = ({ props: { label, value, unit, hint } }: UiElement<'Metric'>) => (
  <div className="min-w-[92px] flex-1 text-xs text-muted-foreground">
    <p>{label}</p>
    <p>
      <span className="text-xl font-semibold text-foreground tabular-nums">{value}</span>
      {unit && <span className="ml-0.75">{unit}</span>}
    </p>
    {hint && <p>{hint}</p>}
  </div>
)

export function Progress({ props: { label = '', value = 0, caption } }: UiElement<'Progress'>) {
  return (
    <div className="flex min-w-0 flex-col gap-1.5 text-sm">
      {/* Hidden from screen readers, because the progress bar has the same text. */}
      <p aria-hidden={!!label} className="flex justify-between gap-3">
        <span className="truncate">{label}</span>
        <span className="shrink-0 text-muted-foreground tabular-nums">{Math.round(value)}%</span>
      </p>
      <ProgressBar value={value} ariaLabel={label} />
      {caption && <p className="text-xs text-muted-foreground">{caption}</p>}
    </div>
  )
}

export function Rating({ props: { label, value = 0, max = 5 } }: UiElement<'Rating'>) {
  const all = Math.max(1, Math.round(max))
  const filled = Math.min(all, Math.max(0, Math.round(value)))
  // At most 20 stars: a model may write any number, and thousands of stars would block the page. The text has the real
  // figure.
  const drawn = Math.min(all, 20)
  return (
    <p className="flex flex-wrap items-center gap-2 text-sm">
      <span className="min-w-0 flex-1">{label}</span>
      <span aria-hidden className="tracking-[0.0625rem] text-warning">
        {'★'.repeat(Math.min(filled, drawn))}
        <span className="text-input">{'★'.repeat(drawn - Math.min(filled, drawn))}</span>
      </span>
      <span className="text-xs text-muted-foreground tabular-nums">
        {value}/{all}
      </span>
    </p>
  )
}
