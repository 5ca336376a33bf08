import { ImagePlus, LoaderCircle, Video } from 'lucide-react'
import { useRef } from 'react'
import { toast } from 'sonner'
import { messageOf } from '@/core/text/messageOf'
import type { UploadRecord } from '@/core/upload/uploadRequest'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { Button } from '@/ui/form/Button'
import { PICK_BUTTON } from '../settings/pickButton'
import { NO_MEDIA, type Demonstration } from './stepForm'

interface StepMediaFieldProps {
  media: Demonstration
  onChange: (media: Demonstration) => void
}

export function StepMediaField({ media, onChange }: StepMediaFieldProps) {
  const { uploadImage, uploadVideo, isUploading, isCompressing, progress } = useMediaUpload()
  const isBusy = isUploading || isCompressing
  const upload = async (type: 'image' | 'video', file: File) => {
    try {
      const stored: UploadRecord = await (type === 'image' ? uploadImage(file) : uploadVideo(file))
      const poster = type === 'video' && typeof stored.thumbnailUrl === 'string' ? stored.thumbnailUrl : null
      onChange({ mediaFileId: stored.id, mediaType: type, mediaUrl: stored.url, mediaThumbnailUrl: poster })
    } catch (failure) {
      toast.error(messageOf(failure, type === 'image' ? '图片上传失败' : '视频上传失败'))
    }
  }
  return (
    <div role="group" aria-label="动作示范（可选）" className="grid gap-2">
      <p className="text-sm leading-none font-medium">动作示范（可选）</p>
      {media.mediaUrl ? (
        <>
          {media.mediaType === 'video' ? (
            <InlineVideoPlayer src={media.mediaUrl} poster={media.mediaThumbnailUrl ?? undefined} initiallyMuted />
          ) : (
            <OfflineAwareImage
              src={media.mediaUrl}
              alt="动作示范"
              className="max-h-60 w-full rounded-inner bg-fill object-contain"
            />
          )}
          <Button variant="secondary" size="sm" className="justify-self-start" onClick={() => onChange(NO_MEDIA)}>
            移除
          </Button>
        </>
      ) : (
        <div className="grid grid-cols-[2fr_3fr] gap-2 *:px-1">
          <PickButton accept="image/*" disabled={isBusy} onPick={(file) => void upload('image', file)}>
            {isBusy ? (
              <LoaderCircle size={16} className="animate-spin" aria-hidden />
            ) : (
              <ImagePlus size={16} aria-hidden />
            )}
            {isBusy ? `${isCompressing ? '压缩中' : '上传中'} ${Math.round(progress)}%` : '上传图片'}
          </PickButton>
          <PickButton accept="video/*" disabled={isBusy} onPick={(file) => void upload('video', file)}>
            <Video size={16} aria-hidden />
            上传视频（≤5分钟）
          </PickButton>
        </div>
      )}
    </div>
  )
}

interface PickButtonProps {
  accept: string
  disabled: boolean
  onPick: (file: File) => void
  children: React.ReactNode
}

function PickButton({ accept, disabled, onPick, children }: PickButtonProps) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <input
        ref={input}
        type="file"
        accept={accept}
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0]
          // Clears the input. Otherwise choosing the same file again would fire no event.
          target.value = ''
          if (file) onPick(file)
        }}
      />
      <button type="button" disabled={disabled} onClick={() => input.current?.click()} className={PICK_BUTTON}>
        {children}
      </button>
    </>
  )
}
