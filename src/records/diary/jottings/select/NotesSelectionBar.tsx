import { Copy, Share2, X } from 'lucide-react'
import type { ChatMessage } from '@/chat/engine/types'
import { ComposerDock } from '@/chat/screen/composer/ComposerDock'
import type { MessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { Button } from '@/ui/form/Button'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { copyJottings } from './copyJottings'

interface NotesSelectionBarProps {
  selection: MessageSelection
  /** All of the list, in its order. */
  jottings: readonly ChatMessage[]
  onShare: (ids: readonly string[]) => void
}

/** Stands in the composer's place while jottings are chosen. */
export function NotesSelectionBar({ selection, jottings, onShare }: NotesSelectionBarProps) {
  const { selectedMessageIds: ids, exitSelection } = selection
  const copy = async () => {
    if (await copyJottings(jottings.filter(({ id }) => ids.includes(id)))) exitSelection()
  }
  return (
    <ComposerDock>
      <div
        role="toolbar"
        aria-label="多选"
        data-surface="raised"
        className="flex min-h-12 items-center gap-2 rounded-3xl px-1.5 tabular-nums"
      >
        <HeaderIconButton ariaLabel="退出多选" onClick={exitSelection}>
          <X />
        </HeaderIconButton>
        <span role="status" className="shrink-0 text-sm">
          已选 {ids.length} 条
        </span>
        <div className="ml-auto flex gap-2">
          <Button variant="outline" size="sm" disabled={!ids.length} onClick={() => void copy()}>
            <Copy size={16} aria-hidden />
            复制
          </Button>
          <Button size="sm" disabled={!ids.length} onClick={() => onShare(ids)}>
            <Share2 size={16} aria-hidden />
            分享
          </Button>
        </div>
      </div>
    </ComposerDock>
  )
}
