import { useEffect, useRef } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { useOpenFile } from '@/media/private/useOpenFile'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { Dialog } from '@/ui/overlays/Dialog'
import { OpenFilePreview } from './OpenFilePreview'

/** A window that has become too narrow for the pane shows the pane's file over the page, until there is room again. */
export function PaneFileSheet() {
  const entry = useDetailPaneStore(({ stack }) => stack.at(-1))
  const { mode } = useLayoutMode()
  return !isPcLayoutMode(mode) && entry?.kind === 'file' && <OpenSheet entry={entry} />
}

function OpenSheet({ entry }: { entry: Extract<DetailPaneEntry, { kind: 'file' }> }) {
  const { close } = useDetailPaneStore.getState()
  useOpenFile(entry.fileId, { isPrivate: entry.vaultMode })
  const path = usePathname()
  const openedAt = useRef(path)
  // The file closes when the user leaves the page on which it was opened, for example with the browser's Back.
  useEffect(() => {
    if (path !== openedAt.current) close()
  }, [path, close])
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && close()}>
      <OpenFilePreview key={entry.fileId} {...entry} />
    </Dialog>
  )
}
