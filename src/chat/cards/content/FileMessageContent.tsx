/*
 * Draws a message's file as an upload card, a placeholder for private content or a file card with
 * the message's words below it. The file card derives one name, id and size from the message and
 * passes them to the hooks for opening, sharing and summarising. The state from the opening hook
 * then decides whether the card reports a download and whether a player or a preview is mounted
 * beside it. The detail pane's store is only read, to mark the card of the file that is open
 * there.
 */
import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { hasChatTokens } from '@/chat/engine/messages/chatTokens'
import { isWechatRecordZipName, WECHAT_RECORD_MAX_BYTES } from '@/media/files/chatRecordNames'
import { downloadFileMessage, openFileMessageExternally } from '@/media/files/fileActions'
import { fileKindFromName, fileKindHint, fileKindStyle, formatPreviewSize, mediaKindOf } from '@/media/files/fileKinds'
import { previewNameOf } from '@/media/files/previewNameOf'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { useFileShareSheet } from '@/media/share/useFileShareSheet'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { toPlayerProps } from '@/media/video/toPlayerProps'
import { useWechatRecordFileSummary } from '@/services/chatRecordSummaries'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { cn } from '@/ui/cn'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { chatRecordDetails } from './file/chatRecordDetails'
import { FileCard } from './file/FileCard'
import { FileUploadCard } from './file/FileUploadCard'
import { useOpenFileMessage } from './file/useOpenFileMessage'
import { IconTile } from './IconTile'
import { MessageBubble } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'
import { ProcessingSteps } from './ProcessingSteps'
import { TokenizedReply } from './TokenizedReply'

/**
 * The dynamic import keeps the preview's code out of what this module loads at once.
 */
const FilePreviewSheet = lazySheet(async () => (await import('@/previews/sheet/FilePreviewSheet')).FilePreviewSheet)

/** A message with a file, during the upload and afterwards. */
export function FileMessageContent({ message, isUser }: MessageContentProps) {
  const { content = '', fileFile, privacyLocked, sending, error, uploadProgress, thinking } = message as SendingMessage
  // Before there is a file record, the message's text serves as the name, so a text of "a.pdf" is
  // shown as the title "a.pdf". `||` also replaces an empty text, while `??` replaces only a
  // missing filename.
  const name = fileFile?.filename ?? (content || '文件')
  // Once the file record is there, the normal card is drawn, even if `sending` or `error` is still
  // set.
  if (!fileFile && (sending || error))
    return <FileUploadCard filename={name} hasFailed={Boolean(error)} progress={uploadProgress} />
  if (privacyLocked) return <PrivateContentPlaceholder filename={fileFile?.filename} />
  // A text that equals the name is already the card's title and would appear twice. With the
  // filename "a.pdf", the text "a.pdf" gets no bubble, but "see a.pdf" does. Without a file
  // record, a text that isn't empty is itself the name, so there is no bubble either.
  const hasWords = content.trim() !== '' && content !== name
  return (
    <div className={cn('flex w-full min-w-0 flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      {!isUser && thinking && <ProcessingSteps {...thinking} />}
      <FileOfMessage message={message} title={name} />
      {hasWords &&
        (hasChatTokens(content) ? (
          <TokenizedReply content={content} isStreaming={false} />
        ) : (
          <MessageBubble content={content} isUser={isUser} />
        ))}
    </div>
  )
}

interface FileOfMessageProps {
  message: MessageContentProps['message']
  title: string
}

function FileOfMessage({ message, title }: FileOfMessageProps) {
  const { fileFile, fileUrl, fileFileId } = message
  // `title` is what the card displays. This name also takes the MIME type into account and is used
  // to detect the kind and to open, share and download the file.
  const name = previewNameOf({ filename: title, mimeType: fileFile?.mimeType })
  const fileId = fileFile?.id ?? fileFileId ?? ''
  const size = fileFile?.size
  const isRecord = isWechatRecordZipName(name)
  // An unknown size counts as 0, so such a record is not treated as too large.
  const isTooLarge = isRecord && (size ?? 0) > WECHAT_RECORD_MAX_BYTES
  // Hooks must run in the same order on every render, so the condition is in the argument and not
  // around the call. Other files and records above the limit pass `undefined` in place of an id.
  const summary = useWechatRecordFileSummary(isRecord && !isTooLarge ? fileId : undefined)
  // `shown` drives the rest of the render: "downloading" replaces the card's details, "player"
  // mounts the video player if there is a URL, and "preview" mounts the sheet. Both overlays call
  // `close` to end that state.
  const { shown, open, close } = useOpenFileMessage(message, name)
  // Only the top entry of the stack counts, so a file that is covered by another entry is not
  // marked as open. An empty stack gives `undefined` for `top`, which the optional chaining
  // handles.
  const isInPane = useDetailPaneStore(({ stack }) => {
    const top = stack[stack.length - 1]
    return top?.kind === 'file' && top.fileId === fileId
  })
  const share = useFileShareSheet({
    fileId,
    filename: name,
    disabled: !fileFile,
    onShareExternal: () => openFileMessageExternally(fileId, name),
  })

  const style = fileKindStyle(name)
  const media = mediaKindOf(name, fileFile?.mimeType)
  // A size that is missing or 0 is filtered out, which leaves the label alone, without a trailing
  // separator.
  const kindDetails = [style.label, size && formatPreviewSize(size)].filter(Boolean).join(' · ')
  // Chat records are described by their summary, other files by kind and size. The hint is
  // appended directly, without a separator of its own, and prefers the media kind over the kind
  // derived from the name.
  const details = isRecord
    ? chatRecordDetails(summary, size, isTooLarge)
    : kindDetails + fileKindHint(media ?? fileKindFromName(name), size)
  return (
    <>
      <FileCard
        tile={
          media === 'image' && fileUrl ? (
            <OfflineAwareImage
              src={fileUrl}
              loading="lazy"
              placeholderSize="thumb"
              fallback={<IconTile icon={style.icon} />}
              className="size-12 shrink-0 rounded-inner object-cover"
            />
          ) : (
            <IconTile icon={style.icon} />
          )
        }
        title={isRecord ? '微信聊天记录' : title}
        filename={title}
        details={shown === 'downloading' ? '正在下载...' : details}
        isOpen={isInPane}
        onOpen={fileFile && (() => void open())}
        onShare={share.canShare ? share.openShare : undefined}
        onDownload={fileFile && (() => void downloadFileMessage(fileId, name))}
      />
      {share.shareSheet}
      {shown === 'player' && fileUrl && (
        <FullscreenVideoPlayer
          {...toPlayerProps({ ...fileFile, createdAt: message.createdAt ?? message.timestamp })}
          src={fileUrl}
          fileId={fileId}
          filename={name}
          onClose={close}
        />
      )}
      {shown === 'preview' && (
        <FilePreviewSheet open onClose={close} filename={name} fileId={fileId} fileUrl={fileUrl} fileSize={size} />
      )}
    </>
  )
}
