import { useState } from 'react'
import { toast } from 'sonner'
import type { ChatReference } from '@/chat/engine/types'
import { appRouter } from '@/core/navigation/appRouter'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { toInAppPath } from '@/core/navigation/inAppPath'
import { filePlayerAddress } from '@/media/audio/playerAddress'
import { previewNameOf } from '@/media/files/previewNameOf'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { vaultFiles } from '@/media/private/vaultFiles'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { toPlayerProps } from '@/media/video/toPlayerProps'
import { formatVideoDuration } from '@/media/video/videoTexts'
import { parseWebPageToken, useOpenWebPage } from '@/previews/webpages/webPageLinks'
import { openExternalLink } from '@/shell/navigation/useOpenExternalLink'
import { cn } from '@/ui/cn'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { DRIVE_KINDS } from '../composer/attach/driveKinds'

const FilePreviewSheet = lazySheet(async () => (await import('@/previews/sheet/FilePreviewSheet')).FilePreviewSheet)

/** A file of the drive, or a generated page, that the user attached to a message. */
interface MessageReference extends ChatReference {
  type: 'image' | 'video' | 'audio' | 'file' | 'webpage'
  fileId?: string
  filename?: string
  url?: string
  thumbnailUrl?: string
  /** Seconds. */
  duration?: number
  /** Bytes. */
  size?: number
  /** A description of the content, written by the user or by the assistant. */
  description?: string
  mimeType?: string
}

/** Rounds to whole kilobytes, because the line has little space. */
function sizeText(bytes = 0): string {
  if (!(bytes > 0)) return ''
  if (bytes < 1024) return `${bytes} B`
  return bytes < 1_048_576 ? `${(bytes / 1024).toFixed(0)} KB` : `${(bytes / 1_048_576).toFixed(1)} MB`
}

const referenceSubtitle = ({ type, duration, size }: MessageReference): string =>
  ['网盘', DRIVE_KINDS[type]?.label, formatVideoDuration(duration), sizeText(size)].filter(Boolean).join(' · ')

function openPicture({ url = '' }: MessageReference, all: readonly MessageReference[]): void {
  const pictures = all.filter((each) => each.type === 'image' && each.url)
  const index = Math.max(
    0,
    pictures.findIndex((each) => each.url === url),
  )
  useImageViewerStore.getState().open({
    url,
    urls: pictures.map((each) => each.url!),
    index,
    metadataList: pictures.map(({ fileId, description }) => ({ fileId, aiDescription: description })),
  })
}

async function moveIntoVault(video: MessageReference): Promise<boolean> {
  const { fileId: id = '', filename = '', mimeType = 'video/mp4', size, url, thumbnailUrl } = video
  return !!(await vaultFiles()?.moveIn([{ id, filename, mimeType, size, url, thumbnailUrl }]))?.length
}

export function MessageReferences({ references, isUser }: { references: readonly ChatReference[]; isUser: boolean }) {
  const files = references as readonly MessageReference[]
  const [video, setVideo] = useState<MessageReference>()
  const [preview, setPreview] = useState<MessageReference>()
  const openWebPage = useOpenWebPage()
  const open = (file: MessageReference) => {
    const { type, url, fileId = '', filename = '' } = file
    if (!url) {
      // A private file has no name here. Its text already says that it is private.
      if (filename) toast.info('内容已删除')
      return
    }
    const token = type === 'webpage' && parseWebPageToken(url)
    const page = type === 'webpage' && toInAppPath(url)
    if (token) openWebPage({ token, title: filename })
    else if (page) appRouter.push(page)
    else if (type === 'image') openPicture(file, files)
    else if (type === 'video') setVideo(file)
    else if (type === 'audio') appRouter.push(filePlayerAddress(fileId, { name: filename }))
    else if (type === 'file' && fileId) setPreview(file)
    else openExternalLink(url)
  }
  return (
    <div className={cn('mt-1.5 flex max-w-full flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      {files.map((file) => {
        const picture = file.thumbnailUrl ?? (file.type === 'image' ? file.url : undefined)
        const Icon = (DRIVE_KINDS[file.type] ?? DRIVE_KINDS.file).icon
        return (
          <button
            key={file.fileId ?? file.id}
            type="button"
            data-surface="content"
            className="flex max-w-65 items-center gap-2.5 rounded-card bg-card p-2 pr-3 text-left"
            onClick={() => open(file)}
          >
            {picture ? (
              <OfflineAwareImage
                src={picture}
                alt=""
                loading="lazy"
                placeholderSize="thumb"
                className="size-9 shrink-0 rounded-inner object-cover"
              />
            ) : (
              <span className="grid size-9 shrink-0 place-items-center rounded-inner bg-fill">
                <Icon size={18} aria-hidden />
              </span>
            )}
            <span className="min-w-0">
              <span className="block truncate text-sm">{file.filename || file.name || '隐私内容'}</span>
              <span className="block truncate text-xs text-muted-foreground tabular-nums">
                {referenceSubtitle(file)}
              </span>
            </span>
          </button>
        )
      })}
      {preview && (
        <FilePreviewSheet
          open
          onClose={() => setPreview(undefined)}
          filename={previewNameOf({ ...preview, filename: preview.filename ?? preview.name })}
          fileId={preview.fileId!}
          fileUrl={preview.url}
          fileSize={preview.size}
        />
      )}
      {video && (
        <FullscreenVideoPlayer
          {...toPlayerProps({ ...video, id: video.fileId, aiDescription: video.description })}
          src={video.url!}
          poster={video.thumbnailUrl}
          onAddToVault={vaultFiles() && video.fileId ? () => moveIntoVault(video) : undefined}
          onClose={() => setVideo(undefined)}
        />
      )}
    </div>
  )
}
