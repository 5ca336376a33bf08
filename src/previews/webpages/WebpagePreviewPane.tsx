import { useState } from 'react'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'
import { usePaneTitle } from '@/shell/pane/usePaneTitle'
import { Button } from '@/ui/form/Button'
import { useWebPage } from './useWebPage'
import { WebPageBody } from './WebPageBody'

/** A generated page in the detail pane. Its buttons are in the pane's header. */
export function WebpagePreviewPane({ entry }: { entry: Extract<DetailPaneEntry, { kind: 'webpage' }> }) {
  const [retries, setRetries] = useState(0)
  const reloads = useDetailPaneStore(({ reloadNonce }) => reloadNonce)
  const reloadKey = retries + reloads
  const state = useWebPage(entry.pageId, { reloadKey })
  usePaneTitle(entry.pageId, state.page?.title)
  return (
    <div className="flex h-full flex-col">
      <WebPageBody
        state={state}
        title={entry.title ?? '网页'}
        frameKey={reloadKey}
        onFailure={
          <Button variant="secondary" onClick={() => setRetries((count) => count + 1)}>
            重试
          </Button>
        }
      />
    </div>
  )
}
