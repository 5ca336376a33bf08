import { BriefcaseBusiness, Code, GraduationCap, Presentation, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { WorkspaceBlock, WorkspaceSearchRecord, WorkspaceSearchSummary } from '@/services/workspaceRecords'
import { Surface } from '@/ui/overlays/Surface'
import { DATASET_ICONS } from '../records/datasetIcons'
import { formatAmount } from '../records/recordTexts'
import { QuickLog } from './QuickLog'

interface OverviewBriefProps {
  id: string
  title: string
  blocks: readonly WorkspaceBlock[]
  /** Undefined until it is loaded. */
  summary?: readonly WorkspaceSearchSummary[]
  /** The records on the current page of the timeline, newest first. */
  items?: readonly WorkspaceSearchRecord[]
  dateLabel: string
  onLog: (datasetId: string) => void
}

interface Figure {
  id: string
  datasetId: string
  title: string
  count: string
  recent?: WorkspaceSearchRecord
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

const HEAD_ICONS: Partial<Record<string, LucideIcon>> = {
  teacher_overview: Presentation,
  study_overview: GraduationCap,
  developer_overview: Code,
  opc_overview: BriefcaseBusiness,
}

/** The summary card above a day's timeline: counts, the latest records and buttons for new ones. */
export function OverviewBrief({ id, title, blocks, summary, items, dateLabel, onLog }: OverviewBriefProps) {
  const figures = blocks
    .filter(({ type }) => type === 'stats')
    .flatMap(({ id: blockId, datasetId, title: name }): Figure[] => {
      if (!datasetId) return []
      const count = summary ? String(summary.find((entry) => entry.datasetId === datasetId)?.count ?? 0) : '—'
      const recent = items?.find((item) => item.datasetId === datasetId)
      return [{ id: blockId, datasetId, title: name, count, recent }]
    })
  const forms = blocks.flatMap(({ id: blockId, type, datasetId, title: name }) =>
    type === 'form' && datasetId ? [{ key: blockId, datasetId, title: name }] : [],
  )
  const Icon = HEAD_ICONS[id]
  const excerpt = (datasetId: string, fieldId: string) => <Excerpt figures={figures} {...{ datasetId, fieldId }} />
  const plan = figures.find(({ datasetId }) => datasetId === 'plan')
  const minutes = summary ? formatAmount(summary.find(({ datasetId }) => datasetId === 'plan')?.minutes ?? 0) : '—'
  return (
    <Surface data-brief={id} className="grid grid-cols-1 gap-4 rounded-card p-card">
      <header className="flex items-center gap-2">
        {Icon && <Icon size={20} strokeWidth={1.75} aria-hidden className="shrink-0 text-muted-foreground" />}
        <h2 className="min-w-0 grow truncate text-lg font-semibold">{title}</h2>
        <span className="shrink-0 text-xs text-muted-foreground">{dateLabel}</span>
      </header>
      {id === 'study_overview' && plan && (
        <div className="flex items-start gap-5">
          <p className="shrink-0">
            <span className="text-2xl tabular-nums">{minutes}</span>
            <span className="ml-1 text-xs text-muted-foreground">分钟</span>
            <span className="block text-xs text-muted-foreground">计划用时</span>
          </p>
          {excerpt('plan', 'subject')}
        </div>
      )}
      {id === 'teacher_overview' && excerpt('classes', 'time_slot')}
      {id === 'developer_overview' ? (
        <ConsoleCounts figures={figures} />
      ) : (
        <Lanes figures={figures} withRecent={id === 'product_overview'} />
      )}
      {id === 'opc_overview' && excerpt('clients', 'next_step')}
      {id === 'developer_overview' && excerpt('bugs', 'actual')}
      <QuickLog items={forms} onLog={onLog} />
    </Surface>
  )
}

function Lanes({ figures, withRecent }: { figures: readonly Figure[]; withRecent: boolean }) {
  return (
    <Counts className="grid auto-cols-fr grid-flow-col">
      {figures.map(({ id, datasetId, title, count, recent }) => {
        const Icon = withRecent ? DATASET_ICONS[datasetId] : undefined
        const latest = withRecent ? textOf(recent?.values.title) : ''
        return (
          <li
            key={id}
            className="grid min-w-0 content-start gap-1 border-border px-3 not-first:border-l first:pl-0 last:pr-0"
          >
            <span className="flex min-w-0 items-center gap-1.5 text-xs text-muted-foreground">
              {Icon && <Icon size={15} strokeWidth={1.75} aria-hidden className="shrink-0" />}
              <span className="truncate">{title}</span>
            </span>
            <span className="text-2xl font-semibold tabular-nums">{count}</span>
            {latest && <span className="line-clamp-2 text-xs text-pretty">{latest}</span>}
          </li>
        )
      })}
    </Counts>
  )
}

const ConsoleCounts = ({ figures }: { figures: readonly Figure[] }) => (
  <Counts className="grid gap-1 rounded-inner bg-fill px-3 py-2 font-mono text-sm">
    {figures.map(({ id, title, count }) => (
      <li key={id} className="flex justify-between gap-3">
        <span className="text-muted-foreground">{title}</span>
        <span className="tabular-nums">{count}</span>
      </li>
    ))}
  </Counts>
)

const Counts = ({ className, children }: { className: string; children: ReactNode }) => (
  <ul aria-label="记录汇总" className={className}>
    {children}
  </ul>
)

interface ExcerptProps {
  figures: readonly Figure[]
  datasetId: string
  fieldId: string
}

/** The latest record of a dataset, with one of its fields. */
function Excerpt({ figures, datasetId, fieldId }: ExcerptProps) {
  const figure = figures.find((each) => each.datasetId === datasetId)
  const title = textOf(figure?.recent?.values.title)
  const text = textOf(figure?.recent?.values[fieldId])
  if (!figure || !title) return null
  return (
    <p className="min-w-0 text-sm">
      <span className="block text-xs text-muted-foreground">{figure.title}</span>
      <b className="block truncate font-semibold">{title}</b>
      {text && <span className="block truncate text-xs text-muted-foreground">{text}</span>}
    </p>
  )
}
