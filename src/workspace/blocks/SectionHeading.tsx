import type { ReactNode } from 'react'
import { DATASET_ICONS } from '../records/datasetIcons'

interface SectionHeadingProps {
  title: string
  /** Small text beside the title. */
  count?: string
  /** Small text at the right edge. */
  meta?: string
  /** The id of a dataset whose icon is shown. */
  iconOf?: string
  children?: ReactNode
}

export function SectionHeading({ title, count, meta, iconOf = '', children }: SectionHeadingProps) {
  const Icon = DATASET_ICONS[iconOf]
  return (
    <header className="mb-2 flex min-h-control-sm items-center gap-2">
      {Icon && <Icon size={18} strokeWidth={1.75} aria-hidden className="shrink-0 text-muted-foreground" />}
      <h2 className="min-w-0 truncate font-semibold">{title}</h2>
      {count && <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{count}</span>}
      <span className="grow" />
      {meta && <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{meta}</span>}
      {children}
    </header>
  )
}
