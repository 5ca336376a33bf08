import { useContext, useEffect, useEffectEvent } from 'react'
import { useOpenFile } from '@/media/private/useOpenFile'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useShouldUsePane } from '@/shell/pane/useOpenInPaneOrRoute'
import { Dialog } from '@/ui/overlays/Dialog'
import { PreviewedFileContext } from '../frame/PreviewedFileContext'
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
  const isShownHere = open && !goesToPane
  const openId = isShownHere && !loadBlob ? fileId : undefined
  const name = useOpenFile(openId, { isPrivate: vaultMode, onGone: onClose }) ?? filename
  // A file opened from within another preview, such as an exported chat, is put on top, so that the user can go back.
  const isInside = useContext(PreviewedFileContext) !== undefined
  const handOver = useEffectEvent(() => {
    const { open: show, push } = useDetailPaneStore.getState()
    ;(isInside ? push : show)({ kind: 'file', fileId, filename, fileUrl, fileSize, vaultMode })
    onClose()
  })
  useEffect(() => {
    if (open && goesToPane) handOver()
  }, [open, goesToPane])
  return (
    <Dialog open={isShownHere} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <OpenFilePreview key={`${fileId}\n${filename}`} {...file} filename={name} />
    </Dialog>
  )
}
