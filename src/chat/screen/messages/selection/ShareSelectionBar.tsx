import { Share2 } from 'lucide-react'
import { useState } from 'react'
import { ComposerDock } from '@/chat/screen/composer/ComposerDock'
import { Button } from '@/ui/form/Button'
import { MessageShareSheet } from './MessageShareSheet'
import type { MessageSelection } from './useMessageSelection'

interface ShareSelectionBarProps {
  selection: MessageSelection
  /** False where the page's header has the button to cancel. */
  hasCancel?: boolean
  desktopPanelWidthClass?: string
}

/** Replaces the composer while messages are being selected. */
export function ShareSelectionBar({ selection, hasCancel = true, desktopPanelWidthClass }: ShareSelectionBarProps) {
  const { selectedMessageIds, exitSelection } = selection
  const [isSharing, setIsSharing] = useState(false)
  const count = selectedMessageIds.length
  return (
    <>
      <ComposerDock contentClassName={desktopPanelWidthClass}>
        <div
          role="toolbar"
          aria-label="分享对话"
          data-surface="raised"
          className="flex min-h-12 items-center gap-3 rounded-3xl py-1 pr-1.5 pl-1.5 text-sm tabular-nums"
        >
          {hasCancel && (
            <Button variant="ghost" size="sm" className="rounded-full" onClick={exitSelection}>
              取消
            </Button>
          )}
          <p role="status" className="min-w-0 flex-1 truncate first:pl-2.5">
            {count ? `已选 ${count} 条对话` : '请选择要分享的对话'}
          </p>
          <Button size="sm" className="rounded-full px-4" disabled={!count} onClick={() => setIsSharing(true)}>
            <Share2 size={16} aria-hidden />
            分享
          </Button>
        </div>
      </ComposerDock>
      <MessageShareSheet
        open={isSharing}
        onOpenChange={setIsSharing}
        messageIds={selectedMessageIds}
        onShared={exitSelection}
      />
    </>
  )
}
