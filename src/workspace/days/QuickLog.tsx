import { Plus, type LucideIcon } from 'lucide-react'
import { Button } from '@/ui/form/Button'

interface QuickLogProps {
  items: readonly { key: string; datasetId: string; title: string; icon?: LucideIcon }[]
  onLog: (datasetId: string) => void
}

/** Buttons that each open the form for a new record. */
export function QuickLog({ items, onLog }: QuickLogProps) {
  if (!items.length) return null
  return (
    <div role="group" aria-label="快捷记录" className="grid grid-cols-[repeat(auto-fit,minmax(88px,1fr))] gap-2">
      {items.map(({ key, datasetId, title, icon: Icon = Plus }) => (
        <Button
          key={key}
          variant="secondary"
          size="sm"
          className="min-w-0 gap-1 px-2 font-normal"
          onClick={() => onLog(datasetId)}
        >
          <Icon size={16} aria-hidden className="shrink-0" />
          <span className="truncate">{title}</span>
        </Button>
      ))}
    </div>
  )
}
