import { Download } from 'lucide-react'
import { attachmentKind } from '@/chat/engine/attachments/attachmentKinds'
import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Surface } from '@/ui/overlays/Surface'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { MESSAGE_CARD_CLASS } from '../MessageCardShell'
import { ATTACHMENT_KIND_LABELS } from './attachmentKindLabels'
import { MessageBubble } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'

/** A document, while it goes up and afterwards. */
export function FileMessageContent({ message, isUser }: MessageContentProps) {
  const { content = '', fileFile, fileUrl, privacyLocked, sending, error, uploadProgress } = message as SendingMessage
  if (privacyLocked) return <PrivateContentPlaceholder filename={fileFile?.filename ?? content} />
  const name = fileFile?.filename ?? (content || '文件')
  const { label, icon: Icon } = ATTACHMENT_KIND_LABELS[attachmentKind({ name, type: fileFile?.mimeType ?? '' })]
  const isOnItsWay = !fileFile && sending && !error
  const details = [label, fileFile?.size && formatSize(fileFile.size)].filter(Boolean).join(' · ')
  return (
    <div className={cn('flex w-full min-w-0 flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      <Surface className={cn(MESSAGE_CARD_CLASS, 'flex w-72 max-w-full items-center gap-3')}>
        <span className="grid size-10 shrink-0 place-items-center rounded-inner bg-fill text-muted-foreground">
          <Icon size={20} aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <p title={name} className="truncate">
            {name}
          </p>
          <p className={cn('text-xs text-muted-foreground tabular-nums', error && 'text-destructive')}>
            {error ? '上传失败' : isOnItsWay ? (uploadProgress ? `${uploadProgress}%` : '上传中') : details}
          </p>
          {isOnItsWay && <ProgressBar value={uploadProgress ?? 0} ariaLabel="上传进度" className="mt-1.5 h-1" />}
        </div>
        {fileUrl && (
          <a
            href={fileUrl}
            download={name}
            target="_blank"
            rel="noopener noreferrer"
            title="下载文件"
            aria-label="下载文件"
            className={cn(
              TOUCH_AREA,
              'grid size-9 shrink-0 place-items-center rounded-full text-muted-foreground hover:bg-fill',
            )}
          >
            <Download size={18} aria-hidden />
          </a>
        )}
      </Surface>
      {fileFile && content.trim() && content !== name && <MessageBubble content={content} isUser={isUser} />}
    </div>
  )
}

function formatSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`
}
