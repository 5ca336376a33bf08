/*
 * Shows the course cover and lets the user set, replace or remove it. A chosen file is held in
 * state, which opens the crop dialog; its confirmed crop is uploaded, and the parent then receives
 * the new id and address. Nothing is reported to the parent until the upload has succeeded, so the
 * old cover stays in place until then.
 */
import { ImagePlus, LoaderCircle } from 'lucide-react'
import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { imageExtensionForMime } from '@/core/upload/media/toCompressedImageFile'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { Button } from '@/ui/form/Button'
import type { CourseDraft } from '../courseDraft'
import { ImageCropDialog } from './ImageCropDialog'
import { PICK_BUTTON } from './pickButton'

interface CoverFieldProps {
  url: string | null
  /**
   * The id and the address change together: the id is what gets saved, the address is what gets
   * displayed.
   */
  onChange: (cover: Pick<CourseDraft, 'coverFileId' | 'coverUrl'>) => void
}

export function CoverField({ url, onChange }: CoverFieldProps) {
  const input = useRef<HTMLInputElement>(null)
  const [file, setFile] = useState<File>()
  const { uploadImage, isUploading, isCompressing } = useMediaUpload()
  const isBusy = isUploading || isCompressing
  // Both buttons open the file chooser, so cropping again starts from a chosen file and not from
  // the stored cover.
  const pick = () => input.current?.click()
  // Errors are deliberately not caught here. The dialog waits for this promise and needs the
  // rejection to know that it must stay open.
  const upload = async (cropped: Blob) => {
    // The type is read from the blob because a browser that can't encode WebP returns PNG from a
    // canvas. The file's extension must match what was really produced.
    const type = cropped.type || 'image/webp'
    const cover = await uploadImage(new File([cropped], `cover.${imageExtensionForMime(type)}`, { type }))
    onChange({ coverFileId: cover.id, coverUrl: cover.url })
    toast.success('封面已更新')
  }
  return (
    <>
      <input
        ref={input}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          // Without a selected file this is undefined, which leaves the dialog closed.
          setFile(target.files?.[0])
          // Clears the input. Otherwise choosing the same file again would fire no event.
          target.value = ''
        }}
      />
      {url ? (
        <>
          <OfflineAwareImage
            src={url}
            alt="课程封面"
            className="aspect-video w-full max-w-120 rounded-inner object-cover"
          />
          <div className="flex gap-2">
            <Button variant="secondary" size="sm" onClick={() => onChange({ coverFileId: null, coverUrl: null })}>
              移除
            </Button>
            <Button variant="secondary" size="sm" disabled={isBusy} onClick={pick}>
              重新裁剪
            </Button>
          </div>
        </>
      ) : (
        <button type="button" disabled={isBusy} onClick={pick} className={PICK_BUTTON}>
          {isBusy ? (
            <LoaderCircle size={16} className="animate-spin" aria-hidden />
          ) : (
            <ImagePlus size={16} aria-hidden />
          )}
          上传封面
        </button>
      )}
      <ImageCropDialog file={file} onClose={() => setFile(undefined)} onConfirm={upload} />
    </>
  )
}
