import { CircleAlert, Download } from 'lucide-react'
import { use, type ReactNode } from 'react'
import { downloadFileMessage } from '@/media/files/fileActions'
import { Button } from '@/ui/form/Button'
import { Spinner } from '@/ui/page/Spinner'
import { PreviewedFileContext, type PreviewedFile } from './PreviewedFileContext'

export const PreviewSpinner = ({ text }: { text?: string }) => (
  <div className="flex min-h-[45dvh] grow flex-col items-center justify-center gap-3 text-sm text-muted-foreground">
    <Spinner />
    {text}
  </div>
)

/** Shown instead of a file that can't be previewed. */
export const PreviewNotice = ({ text, children }: { text: string; children?: ReactNode }) => (
  <div className="flex min-h-[45dvh] grow flex-col items-center justify-center gap-3 px-6 py-16 text-center text-sm text-muted-foreground">
    <CircleAlert size={32} strokeWidth={1.5} aria-hidden />
    <p className="max-w-68 text-balance wrap-anywhere break-keep">{text}</p>
    {children}
  </div>
)

interface PreviewDownloadFallbackProps extends PreviewedFile {
  text: string
  extraAction?: ReactNode
}

/** Shown for files that the app can't preview. Private files can't be downloaded here. */
export function PreviewDownloadFallback(props: PreviewDownloadFallbackProps) {
  const { text, fileId, filename, vaultMode = false, extraAction, onDownload } = props
  return (
    <PreviewNotice text={text}>
      {(extraAction || !vaultMode) && (
        <div className="mt-2 flex flex-wrap justify-center gap-3">
          {extraAction}
          {!vaultMode && (
            <Button
              variant={extraAction ? 'outline' : 'default'}
              onClick={onDownload ?? (() => void downloadFileMessage(fileId, filename))}
            >
              <Download size={16} aria-hidden />
              下载文件
            </Button>
          )}
        </div>
      )}
    </PreviewNotice>
  )
}

/** Shown instead of a file whose renderer failed. */
export function PreviewFailed({ text }: { text: string }) {
  const file = use(PreviewedFileContext)
  return file ? <PreviewDownloadFallback {...file} text={text} /> : <PreviewNotice text={text} />
}
