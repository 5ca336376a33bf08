import { fileKindFromName } from '@/media/files/fileKinds'
import type { OpenedEntry } from '../archive/ZipPreview'
import { DocumentPreview, isDocumentKind } from '../DocumentPreview'
import { PreviewNotice } from '../frame/PreviewNotices'
import { PreviewMedia } from '../media/PreviewMedia'

interface ZipEntryPreviewProps {
  entry: OpenedEntry
  landscape: boolean
  onOpenEntry: (entry: OpenedEntry) => void
}

/** A file taken out of an archive, drawn like any other. */
export function ZipEntryPreview({ entry: { path, blob }, landscape, onOpenEntry }: ZipEntryPreviewProps) {
  const kind = fileKindFromName(path)
  if (kind === 'image' || kind === 'video' || kind === 'audio')
    return <PreviewMedia key={path} kind={kind} blob={blob} name={path} />
  if (!isDocumentKind(kind)) return <PreviewNotice text="该文件类型暂不支持在线预览" />
  return <DocumentPreview key={path} {...{ kind, blob, filename: path, landscape, onOpenEntry }} />
}
