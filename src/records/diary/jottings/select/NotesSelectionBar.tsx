import { Copy, X } from 'lucide-react'
import { ComposerDock } from '@/chat/screen/composer/ComposerDock'
import { Button } from '@/ui/form/Button'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'

interface NotesSelectionBarProps {
  count: number
  onExit: () => void
  onCopy: () => void
}

/** Stands in the composer's place while jottings are chosen. */
export const NotesSelectionBar = ({ count, onExit, onCopy }: NotesSelectionBarProps) => (
  <ComposerDock>
    <div
      role="toolbar"
      aria-label="多选"
      data-surface="raised"
      className="flex min-h-12 items-center gap-2 rounded-3xl px-1.5 tabular-nums"
    >
      <HeaderIconButton ariaLabel="退出多选" onClick={onExit}>
        <X />
      </HeaderIconButton>
      <span className="shrink-0 text-sm">已选 {count} 条</span>
      <div className="ml-auto flex [scrollbar-width:none] gap-2 overflow-x-auto">
        <Button variant="outline" size="sm" disabled={!count} onClick={onCopy}>
          <Copy />
          复制
        </Button>
      </div>
    </div>
  </ComposerDock>
)
