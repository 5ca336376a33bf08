import { fileKindFromName } from '@/media/files/fileKinds'
import { useOpenFile } from '@/media/private/useOpenFile'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'
import { FilePreviewBody, zipLimitOf } from './FilePreviewBody'
import { useFilePreviewBlob } from './loading/useFilePreviewBlob'
import { isZoomableKind } from './zoom/documentZoomContext'
import { DocumentZoomViewport } from './zoom/DocumentZoomViewport'

/** A file in the detail pane beside the page. */
export function FilePreviewPane({ entry }: { entry: Extract<DetailPaneEntry, { kind: 'file' }> }) {
  const { fileId, filename, fileUrl, fileSize, vaultMode } = entry
  useOpenFile(fileId, { isPrivate: vaultMode })
  const kind = fileKindFromName(filename)
  const source = { fileId, fileUrl, fileSize, vaultMode }
  const content = useFilePreviewBlob({ ...source, kind, zipMaxBytes: zipLimitOf(filename) })
  const body = <FilePreviewBody {...{ content, fileId, filename, vaultMode }} />
  if (!isZoomableKind(kind)) return <div className="flex h-full flex-col overflow-y-auto p-4">{body}</div>
  return (
    <div className="flex h-full flex-col">
      <DocumentZoomViewport resetKey={fileId} showToolbar={content.fetchState === 'ready'}>
        {body}
      </DocumentZoomViewport>
    </div>
  )
}
