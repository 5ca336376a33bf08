import { useMemo } from 'react'
import { saveExtractedFile } from '@/media/files/fileActions'
import { fileKindFromName, isMediaKind } from '@/media/files/fileKinds'
import type { OpenedEntry } from '../archive/ZipPreview'
import { DocumentPreview, isDocumentKind } from '../DocumentPreview'
import { PreviewedFileContext } from '../frame/PreviewedFileContext'
import { PreviewFailed } from '../frame/PreviewNotices'
import { PreviewMedia } from '../media/PreviewMedia'

interface ZipEntryPreviewProps {
  entry: OpenedEntry
  /** The archive is private, so its files can't be downloaded. */
  vaultMode: boolean
  landscape: boolean
  onOpenEntry: (entry: OpenedEntry) => void
}

/** A file taken out of an archive, drawn like any other. */
export function ZipEntryPreview({ entry, vaultMode, ...props }: ZipEntryPreviewProps) {
  const file = useMemo(() => {
    const filename = entry.path.split(/[\\/]/).pop()!
    return { fileId: '', filename, vaultMode, onDownload: () => void saveExtractedFile(entry.blob, filename) }
  }, [entry, vaultMode])
  return (
    <PreviewedFileContext value={file}>
      <Entry key={entry.path} entry={entry} {...props} />
    </PreviewedFileContext>
  )
}

function Entry({ entry: { path, blob }, landscape, onOpenEntry }: Omit<ZipEntryPreviewProps, 'vaultMode'>) {
  const kind = fileKindFromName(path)
  if (isMediaKind(kind)) return <PreviewMedia kind={kind} blob={blob} name={path} />
  if (!isDocumentKind(kind)) return <PreviewFailed text="该文件类型暂不支持在线预览" />
  return <DocumentPreview {...{ kind, blob, filename: path, landscape, onOpenEntry }} />
}
