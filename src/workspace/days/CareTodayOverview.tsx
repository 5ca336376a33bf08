import type { WorkspaceDataset, WorkspaceSearchSummary } from '@/services/workspaceRecords'
import { Surface } from '@/ui/overlays/Surface'
import { DATASET_ICONS } from '../records/datasetIcons'
import { QuickLog } from './QuickLog'

interface CareTodayOverviewProps {
  /** Undefined until it is loaded. */
  summary?: readonly WorkspaceSearchSummary[]
  weekly: boolean
  datasets: readonly WorkspaceDataset[]
  onLog: (datasetId: string) => void
}

const QUICK_LOG_DATASETS = ['baby_feed', 'baby_sleep', 'baby_diaper']

const amountText = (value: number): string => value.toLocaleString(undefined, { maximumFractionDigits: 1 })

/** Totals for feeding, sleep and diapers, and a button to add a record of each. */
export function CareTodayOverview({ summary, weekly, datasets, onLog }: CareTodayOverviewProps) {
  const of = (datasetId: string) =>
    summary?.find((entry) => entry.datasetId === datasetId) ?? { count: 0, amount: 0, minutes: 0 }
  const [feed, sleep, diaper] = [of('baby_feed'), of('baby_sleep'), of('baby_diaper')]
  const cards = [
    {
      id: 'baby_feed',
      label: '喂养',
      value: String(feed.count),
      unit: '次',
      detail: `奶量 ${amountText(feed.amount)} mL`,
    },
    {
      id: 'baby_sleep',
      label: '睡眠',
      value: amountText(sleep.minutes),
      unit: '分钟',
      detail: `${sleep.count} 段睡眠`,
    },
    {
      id: 'baby_diaper',
      label: '换尿布',
      value: String(diaper.count),
      unit: '次',
      detail: weekly ? '近 7 天合计' : '当天合计',
    },
  ]
  const quick = QUICK_LOG_DATASETS.flatMap((id) => {
    const dataset = datasets.find((each) => each.id === id)
    return dataset ? [{ key: id, datasetId: id, title: `记${dataset.label}`, icon: DATASET_ICONS[id] }] : []
  })
  return (
    <Surface as="section" aria-label="今日概览" className="grid gap-4 rounded-card p-card">
      <ul aria-label="照护汇总" className="grid grid-cols-3">
        {cards.map(({ id, label, value, unit, detail }) => {
          const Icon = DATASET_ICONS[id]
          return (
            <li
              key={id}
              className="grid min-w-0 content-start gap-1 border-border px-3 not-first:border-l first:pl-0 last:pr-0"
            >
              <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
                {Icon && <Icon size={12} aria-hidden className="shrink-0" />}
                <span className="truncate">{label}</span>
              </span>
              <span className="text-2xl font-semibold tabular-nums">
                {summary ? value : '—'}{' '}
                {summary && <small className="inline-block text-xs font-normal text-muted-foreground">{unit}</small>}
              </span>
              <span className="text-xs text-muted-foreground">{summary ? detail : '正在读取'}</span>
            </li>
          )
        })}
      </ul>
      <QuickLog items={quick} onLog={onLog} />
    </Surface>
  )
}
