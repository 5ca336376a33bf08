import { History, X } from 'lucide-react'
import type { SearchHistoryEntry } from '@/services/SearchApi'
import { Button } from '@/ui/form/Button'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

interface SearchHistoryPanelProps {
  history: readonly SearchHistoryEntry[]
  onPick: (keyword: string) => void
  onRemove: (id: string) => void
  onClear: () => void
}

export function SearchHistoryPanel({ history, onPick, onRemove, onClear }: SearchHistoryPanelProps) {
  if (!history.length)
    return <p className="py-16 text-center text-sm text-muted-foreground">写过的、说过的、拍过的，都可以在这里找到</p>
  return (
    <section>
      <h2 className="flex items-center justify-between pb-1 text-xs text-muted-foreground">
        最近搜索
        <Button variant="ghost" size="xs" className="font-normal" onClick={onClear}>
          清空
        </Button>
      </h2>
      <ul>
        {history.map(({ id, keyword }) => (
          <li key={id} className="flex items-center">
            <button
              type="button"
              onClick={() => onPick(keyword)}
              className="ui-control -ml-2 flex min-h-touch min-w-0 flex-1 items-center gap-3 rounded-control px-2 text-left hover:bg-fill"
            >
              <History size={16} className="shrink-0 text-muted-foreground" aria-hidden />
              <span className="truncate">{keyword}</span>
            </button>
            <HeaderIconButton
              ariaLabel={`删除 ${keyword}`}
              onClick={() => onRemove(id)}
              className="text-muted-foreground"
            >
              <X className="size-4!" />
            </HeaderIconButton>
          </li>
        ))}
      </ul>
    </section>
  )
}
