import { Download, Share2 } from 'lucide-react'
import { downloadFileMessage } from '@/media/files/fileActions'
import { fileKindFromName } from '@/media/files/fileKinds'
import { useFileShare } from '@/media/share/useFileShare'
import { paneActionsFor, type DetailPaneEntry } from '@/shell/pane/paneEntry'
import { useBusy } from '@/ui/form/useBusy'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { Spinner } from '@/ui/page/Spinner'

interface FilePaneActionsProps {
  entry: Extract<DetailPaneEntry, { kind: 'file' }>
  isOpen: boolean
}

/** The buttons of a file in the detail pane's header. */
export function FilePaneActions({ entry, isOpen }: FilePaneActionsProps) {
  const { fileId, filename, fileUrl, vaultMode } = entry
  const { isBusy, run } = useBusy()
  const actions = paneActionsFor(entry)
  const { canShare, openShare, shareSheet } = useFileShare({
    fileId,
    filename,
    vaultMode,
    fileUrl,
    isOpenInBrowserKind: fileKindFromName(filename) === 'html' && Boolean(fileUrl),
    previewOpen: isOpen,
  })
  return (
    <>
      {canShare && actions.includes('share') && (
        <HeaderIconButton ariaLabel="分享" title="分享" onClick={openShare}>
          <Share2 />
        </HeaderIconButton>
      )}
      {actions.includes('download') && (
        <HeaderIconButton
          ariaLabel="下载"
          title="下载"
          busy={isBusy}
          onClick={() => void run(() => downloadFileMessage(fileId, filename))}
        >
          {isBusy ? <Spinner /> : <Download />}
        </HeaderIconButton>
      )}
      {shareSheet}
    </>
  )
}
