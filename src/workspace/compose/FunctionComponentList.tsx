import {
  ChartNoAxesColumn,
  ChartSpline,
  CirclePlus,
  Columns3,
  LayoutDashboard,
  List,
  ListFilter,
  PencilLine,
  Timer,
  type LucideIcon,
} from 'lucide-react'
import type { CatalogFunction } from '@/services/workspaceRecords'

const BLOCK_TYPE_ICONS: Partial<Record<string, LucideIcon>> = {
  list: List,
  board: Columns3,
  stats: ChartNoAxesColumn,
  form: PencilLine,
  counter: CirclePlus,
  timer: Timer,
  chart: ChartSpline,
  funnel: ListFilter,
}

interface FunctionComponentListProps {
  functions: readonly CatalogFunction[]
  onAdd: (functionId: string) => void
}

export const FunctionComponentList = ({ functions, onAdd }: FunctionComponentListProps) => (
  <>
    <div className="grid grid-cols-2 gap-2">
      {functions.map(({ id, label, description }) => {
        const Icon = BLOCK_TYPE_ICONS[id] ?? LayoutDashboard
        return (
          <button
            key={id}
            type="button"
            aria-label={`添加${label}`}
            onClick={() => onAdd(id)}
            className={COMPONENT_TILE_CLASS}
          >
            <Icon size={20} strokeWidth={1.75} aria-hidden className="mb-1.5" />
            <span className="text-sm font-semibold">{label}</span>
            <span className="line-clamp-2 text-xs text-pretty text-muted-foreground">{description}</span>
          </button>
        )
      })}
    </div>
    <p className="text-xs text-muted-foreground">同一页会优先复用已有数据集的字段；字段不够时自动新建一个数据集。</p>
  </>
)

export const COMPONENT_TILE_CLASS =
  'ui-pressable grid content-start gap-0.5 rounded-inner bg-fill p-3 text-left transition-colors hover:bg-fill-hover'
