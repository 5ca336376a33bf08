import { RefreshCw, Share2 } from 'lucide-react'
import { useState } from 'react'
import { ShareDestinationSheet } from '@/media/share/ShareDestinationSheet'
import { GroupsApi } from '@/services/GroupsApi'
import { WebPageApi } from '@/services/WebPageApi'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { exportHtmlFile } from './exportHtmlFile'

interface WebpagePaneActionsProps {
  entry: Extract<DetailPaneEntry, { kind: 'webpage' }>
  isOpen: boolean
}

/** The buttons of a generated page in the detail pane's header. */
export function WebpagePaneActions({ entry, isOpen }: WebpagePaneActionsProps) {
  const [isSharing, setSharing] = useState(false)
  const exportPage = async () => {
    const { title, html, deleted } = await WebPageApi.getByToken(entry.pageId)
    if (deleted) throw new Error('该网页已删除，可在回收站中恢复')
    await exportHtmlFile(title || entry.title || '网页', html ?? '')
  }
  return (
    <>
      <HeaderIconButton
        ariaLabel="刷新网页"
        title="刷新网页"
        onClick={() => useDetailPaneStore.getState().requestReload()}
      >
        <RefreshCw />
      </HeaderIconButton>
      <HeaderIconButton ariaLabel="分享" title="分享" onClick={() => setSharing(true)}>
        <Share2 />
      </HeaderIconButton>
      <ShareDestinationSheet
        open={isOpen && isSharing}
        onOpenChange={setSharing}
        title="分享网页"
        description={entry.title}
        onShareToGroup={(groupId) => GroupsApi.shareWebPage(groupId, { token: entry.pageId })}
        onShareExternal={exportPage}
      />
    </>
  )
}
