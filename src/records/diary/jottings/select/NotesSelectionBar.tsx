import { Copy, Lock, Share2, X } from 'lucide-react'
import type { ChatMessage } from '@/chat/engine/types'
import { ComposerDock } from '@/chat/screen/composer/ComposerDock'
import type { MessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { vaultFiles } from '@/media/private/vaultFiles'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { collectVaultFiles } from './collectVaultFiles'
import { copyJottings } from './copyJottings'

interface NotesSelectionBarProps {
  selection: MessageSelection
  /** All jottings of the list, in its order. */
  jottings: readonly ChatMessage[]
  onShare: (ids: readonly string[]) => void
}

/** Replaces the composer while jottings are selected. */
export function NotesSelectionBar({ selection, jottings, onShare }: NotesSelectionBarProps) {
  const { selectedMessageIds: ids, exitSelection } = selection
  const chosen = jottings.filter(({ id }) => ids.includes(id))
  const files = collectVaultFiles(chosen)
  const vault = vaultFiles()
  const { isBusy, run } = useBusy()
  const copy = async () => {
    if (await copyJottings(chosen)) exitSelection()
  }
  const hide = async () => {
    if ((await vault!.moveIn(files)).length) exitSelection()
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
        <div className="ml-auto flex [scrollbar-width:none] gap-1.5 overflow-x-auto max-tablet:*:gap-1 max-tablet:*:px-2 tablet:gap-2">
          <Button variant="outline" size="sm" disabled={!ids.length} onClick={() => void copy()}>
            <Copy size={16} aria-hidden />
            复制
          </Button>
          {vault && (
            <Button variant="outline" size="sm" disabled={isBusy || !files.length} onClick={() => void run(hide)}>
              <Lock size={16} aria-hidden />
              {isBusy ? '加入中…' : '隐私空间'}
            </Button>
          )}
          <Button size="sm" disabled={!ids.length} onClick={() => onShare(ids)}>
            <Share2 size={16} aria-hidden />
            分享
          </Button>
        </div>
      </div>
    </ComposerDock>
  )
}
