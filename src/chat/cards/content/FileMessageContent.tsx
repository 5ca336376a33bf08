import { Download } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { attachmentKind } from '@/chat/engine/attachments/attachmentKinds'
import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { formatFileSize } from '@/core/text/formatFileSize'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Surface } from '@/ui/overlays/Surface'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { MESSAGE_CARD_CLASS } from '../MessageCardShell'
import { ATTACHMENT_KIND_LABELS } from './attachmentKindLabels'
import { IconTile } from './IconTile'
import { MessageBubble } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'

const FilePreviewSheet = lazy(async () => ({
  default: (await import('@/previews/sheet/FilePreviewSheet')).FilePreviewSheet,
}))

/** A document, while it goes up and afterwards. A tap shows what is in it. */
export function FileMessageContent({ message, isUser }: MessageContentProps) {
  const { content = '', fileFile, fileUrl, privacyLocked, sending, error, uploadProgress } = message as SendingMessage
  const [isOpen, setIsOpen] = useState<boolean>()
  if (privacyLocked) return <PrivateContentPlaceholder filename={fileFile?.filename ?? content} />
  const fileId = fileFile?.id ?? message.fileFileId
  const name = fileFile?.filename ?? (content || '文件')
  const { label, icon: Icon } = ATTACHMENT_KIND_LABELS[attachmentKind({ name, type: fileFile?.mimeType ?? '' })]
  const isOnItsWay = !fileFile && sending && !error
  const details = [label, fileFile?.size && formatFileSize(fileFile.size)].filter(Boolean).join(' · ')
  return (
    <div className={cn('flex w-full min-w-0 flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      <Surface className={cn(MESSAGE_CARD_CLASS, 'relative flex w-72 max-w-full items-center gap-3')}>
        <IconTile icon={Icon} />
        <div className="min-w-0 flex-1">
          {fileUrl && fileId ? (
            <button
              type="button"
              title={name}
              onClick={() => setIsOpen(true)}
              className="block w-full truncate text-left after:absolute after:inset-0"
            >
              {name}
            </button>
          ) : (
            <p title={name} className="truncate">
              {name}
            </p>
          )}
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
              'z-1 grid size-9 shrink-0 place-items-center rounded-full text-muted-foreground hover:bg-fill',
            )}
          >
            <Download size={18} aria-hidden />
          </a>
        )}
      </Surface>
      {isOpen !== undefined && fileId && (
        <Suspense>
          <FilePreviewSheet
            open={isOpen}
            onClose={() => setIsOpen(false)}
            filename={name}
            fileId={fileId}
            fileUrl={fileUrl}
            fileSize={fileFile?.size}
          />
        </Suspense>
      )}
      {fileFile && content.trim() && content !== name && <MessageBubble content={content} isUser={isUser} />}
    </div>
  )
}
