import { useEffect, useEffectEvent } from 'react'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useShouldUsePane } from '@/shell/pane/useOpenInPaneOrRoute'
import { Dialog } from '@/ui/overlays/Dialog'
import type { PreviewSource } from '../loading/useFilePreviewBlob'
import { OpenFilePreview } from './OpenFilePreview'

export interface FilePreviewSheetProps extends PreviewSource {
  open: boolean
  onClose: () => void
  filename: string
  onDownload?: () => void
}

/** Shows a file over the page, or hands it to the pane beside the page where there is one. */
export function FilePreviewSheet({ open, onClose, ...file }: FilePreviewSheetProps) {
  const { shouldUsePane } = useShouldUsePane()
  const { fileId, filename, fileUrl, fileSize, vaultMode = false, loadBlob } = file
  const goesToPane = shouldUsePane && !loadBlob
  const handOver = useEffectEvent(() => {
    useDetailPaneStore.getState().open({ kind: 'file', fileId, filename, fileUrl, fileSize, vaultMode })
    onClose()
  })
  useEffect(() => {
    if (open && goesToPane) handOver()
  }, [open, goesToPane])
  return (
    <Dialog open={open && !goesToPane} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <OpenFilePreview key={`${fileId}\n${filename}`} {...file} />
    </Dialog>
  )
}
