import { fileKindStyle } from '@/media/files/fileKinds'
import { cn } from '@/ui/cn'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { MessageCardShell } from '../../MessageCardShell'
import { IconTile } from '../IconTile'

interface FileUploadCardProps {
  filename: string
  hasFailed: boolean
  /** 0 to 100. */
  progress?: number
}

/** A file that is being uploaded, or whose upload has failed. */
export const FileUploadCard = ({ filename, hasFailed, progress }: FileUploadCardProps) => (
  <MessageCardShell inChat className="flex w-80 max-w-full items-center gap-3">
    <IconTile icon={fileKindStyle(filename).icon} />
    <div className="min-w-0 flex-1">
      <p title={filename} className="truncate font-semibold">
        {filename}
      </p>
      <p className={cn('text-xs tabular-nums', hasFailed ? 'text-destructive' : 'text-muted-foreground')}>
        {hasFailed ? '上传失败' : progress === undefined ? '上传中' : `${progress}%`}
      </p>
      {!hasFailed && <ProgressBar value={progress ?? 0} ariaLabel="上传进度" className="mt-1.5 h-1" />}
    </div>
  </MessageCardShell>
)
