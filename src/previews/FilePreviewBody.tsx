import { useMemo } from 'react'
import { isWechatRecordZipName, WECHAT_RECORD_MAX_BYTES } from '@/media/files/chatRecordNames'
import { fileKindFromName, isMediaKind, ZIP_PREVIEW_MAX_BYTES } from '@/media/files/fileKinds'
import { Button } from '@/ui/form/Button'
import type { OpenedEntry } from './archive/ZipPreview'
import { UnsupportedFilePreview } from './code/UnsupportedFilePreview'
import { DocumentPreview, isDocumentKind } from './DocumentPreview'
import { PreviewedFileContext, type PreviewedFile } from './frame/PreviewedFileContext'
import { PreviewDownloadFallback, PreviewNotice, PreviewSpinner } from './frame/PreviewNotices'
import type { PreviewContent } from './loading/useFilePreviewBlob'
import { withMediaType } from './media/mediaTypeOfName'
import { PreviewMedia } from './media/PreviewMedia'

/** Exported chats contain their pictures, so they may be larger than other archives. */
export const zipLimitOf = (filename: string): number =>
  isWechatRecordZipName(filename) ? WECHAT_RECORD_MAX_BYTES : ZIP_PREVIEW_MAX_BYTES

const oversizeText = (filename: string): string =>
  isWechatRecordZipName(filename)
    ? `聊天记录超过 ${Math.round(WECHAT_RECORD_MAX_BYTES / 1024 / 1024)}MB，暂不支持在线查看`
    : fileKindFromName(filename) === 'zip'
      ? '压缩包超过 5MB，暂不支持在线预览'
      : '文件超过 10MB，请下载后查看'

interface FilePreviewBodyProps extends PreviewedFile {
  content: PreviewContent
  landscape?: boolean
  onOpenEntry?: (entry: OpenedEntry) => void
}

/** Shows a file according to its kind, or the reason why it can't be shown. */
export function FilePreviewBody(props: FilePreviewBodyProps) {
  const { fileId, filename, vaultMode, onDownload } = props
  const file = useMemo(() => ({ fileId, filename, vaultMode, onDownload }), [fileId, filename, vaultMode, onDownload])
  return (
    <PreviewedFileContext value={file}>
      <Body {...props} />
    </PreviewedFileContext>
  )
}

function Body({ content, landscape, onOpenEntry, ...file }: FilePreviewBodyProps) {
  const { blob, url, fetchState, isOversize, loadErrorText, retry } = content
  const { fileId, filename, vaultMode } = file
  const kind = fileKindFromName(filename)
  const media = useMemo(() => blob && withMediaType(blob, filename), [blob, filename])
  if (isOversize) return <PreviewDownloadFallback {...file} text={oversizeText(filename)} />
  if (fetchState === 'loading') return <PreviewSpinner />
  if (fetchState === 'error')
    return (
      <PreviewNotice text={loadErrorText ?? '文件加载失败，请检查网络后重试'}>
        <Button variant="secondary" size="sm" onClick={retry}>
          重试
        </Button>
      </PreviewNotice>
    )
  if (isMediaKind(kind)) return <PreviewMedia kind={kind} url={url} blob={media} name={filename} />
  if (blob && isDocumentKind(kind))
    return (
      <DocumentPreview
        {...{ kind, blob, filename, fileId, vaultMode, landscape, onOpenEntry, onDownload: file.onDownload }}
        serverFileId={content.serverFileId}
      />
    )
  if (blob && kind === 'unsupported') return <UnsupportedFilePreview key={fileId} blob={blob} {...file} />
  return (
    <PreviewDownloadFallback {...file} text={vaultMode ? '隐私空间不支持下载该文件' : '该文件类型暂不支持在线预览'} />
  )
}
