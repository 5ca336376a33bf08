import { useState } from 'react'
import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import { MediaGallery } from '@/media/gallery/MediaGallery'
import { vaultFiles } from '@/media/private/vaultFiles'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { toPlayerProps } from '@/media/video/toPlayerProps'
import { VideoPoster } from '@/media/video/VideoPoster'
import { videoThumbSize } from '@/media/video/videoTexts'
import { cn } from '@/ui/cn'
import { MessageBubble } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'

/** One video, or a strip of videos and pictures that were sent together. */
export function VideoMessageContent({ message, isUser }: MessageContentProps) {
  const { content = '', videoFile, mediaItems, error, privacyLocked } = message as SendingMessage
  if (privacyLocked) return <PrivateContentPlaceholder filename={videoFile?.filename} />
  const name = videoFile?.filename ?? content
  // The server also returns a single video as a list with one item. Such a video is shown alone, not in a strip.
  const isSet = mediaItems && (mediaItems.length > 1 || !message.videoUrl)
  return (
    <div className={cn('flex w-full min-w-0 flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      {isSet ? (
        <MediaGallery items={mediaItems} createdAt={message.createdAt} />
      ) : (
        <VideoTile message={message} name={name || '视频'} />
      )}
      {isSet && error && <span className="text-xs text-destructive">发送失败</span>}
      {content.trim() && content !== name && (
        <MessageBubble content={content} isUser={isUser} className="max-w-[80%]" />
      )}
    </div>
  )
}

function VideoTile({ message, name }: { message: SendingMessage; name: string }) {
  const { videoUrl, videoFile, thumbnailUrl, width, height, sending, error, uploadProgress, isFromMember } = message
  const [isOpen, setIsOpen] = useState(false)
  const [size, setSize] = useState<[number, number]>()
  const cover = thumbnailUrl ?? videoFile?.thumbnailUrl
  const vault = vaultFiles()
  const moveIn = async (id: string) => {
    const { mimeType = 'video/mp4', size } = videoFile ?? {}
    const file = { id, filename: name, mimeType, size, url: videoUrl, thumbnailUrl: cover, shotAt: message.createdAt }
    return !!(await vault?.moveIn([file]))?.length
  }
  const fileId = message.videoFileId
  const box = width && height ? videoThumbSize(width, height) : videoThumbSize(...(size ?? []))
  return (
    <>
      <button
        type="button"
        aria-label="播放视频"
        disabled={!videoUrl || error}
        style={box}
        onClick={() => setIsOpen(true)}
        className="relative max-w-full overflow-hidden rounded-card bg-fill"
      >
        <VideoPoster
          url={videoUrl}
          cover={cover}
          duration={message.duration ?? videoFile?.duration}
          isSending={sending && !error}
          progress={uploadProgress}
          hasError={error}
          onSize={(...natural) => setSize(natural)}
        />
      </button>
      {isOpen && videoUrl && (
        <FullscreenVideoPlayer
          {...toPlayerProps({ id: fileId, createdAt: message.createdAt, ...videoFile })}
          src={videoUrl}
          poster={cover}
          filename={name}
          videoKey="sent"
          isFromMember={isFromMember}
          onAddToVault={vault && fileId && !isFromMember ? () => moveIn(fileId) : undefined}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  )
}
