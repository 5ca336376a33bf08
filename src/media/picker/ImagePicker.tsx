import { Camera, Image } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { isNativeApp } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { capFileCount } from './capFileCount'
import { pickFromGallery, takePhoto } from './phonePicks'
import { readPickedImage, type PickedImage } from './PickedImage'

interface ImagePickerProps {
  open: boolean
  /** Called as soon as the user has chosen or cancelled; `onConfirm` follows when the files have been read. */
  onClose: () => void
  onConfirm: (images: PickedImage[]) => void
  maxSelect?: number
  acceptVideo?: boolean
  /** The menu lets the user of a phone app choose between camera and gallery; browsers have a menu of their own. */
  initialMode?: 'menu' | 'camera' | 'gallery'
}

/** Lets the user take a photo or choose some. */
export const ImagePicker = ({ open, ...props }: ImagePickerProps) =>
  open && (isNativeApp() ? <PhonePicker {...props} /> : <BrowserPicker {...props} />)

type OpenPickerProps = Omit<ImagePickerProps, 'open'>

function PhonePicker({ onClose, onConfirm, maxSelect, acceptVideo = false, initialMode = 'menu' }: OpenPickerProps) {
  const run = async (pick: () => Promise<PickedImage[]>) => {
    onClose()
    try {
      const images = await pick()
      if (images.length) onConfirm(images)
    } catch (failure) {
      const error = failureText(failure)
      if (!/cancell?ed/i.test(error)) appLogger.error('[ImagePicker] Failed to pick images', { error })
    }
  }
  const camera = () => void run(takePhoto)
  const gallery = () => void run(() => pickFromGallery({ maxSelect, acceptVideo }))
  const start = useEffectEvent(() => {
    if (initialMode !== 'menu') (initialMode === 'camera' ? camera : gallery)()
  })
  useEffect(() => afterOpening(() => start()), [])

  return (
    <BottomSheet open={initialMode === 'menu'} onClose={onClose} ariaLabel="添加图片" contentClassName="grid gap-2">
      <Button variant="secondary" onClick={camera}>
        <Camera size={18} aria-hidden />
        拍照
      </Button>
      <Button variant="secondary" onClick={gallery}>
        <Image size={18} aria-hidden />
        从相册选择
      </Button>
      <Button variant="ghost" onClick={onClose}>
        取消
      </Button>
    </BottomSheet>
  )
}

function BrowserPicker({ onClose, onConfirm, maxSelect, acceptVideo, initialMode }: OpenPickerProps) {
  const input = useRef<HTMLInputElement>(null)
  const isCamera = initialMode === 'camera'
  useBackInterceptor(() => {
    onClose()
    return true
  })
  const close = useEffectEvent(onClose)
  useEffect(() => {
    const element = input.current!
    const onCancel = () => close()
    element.addEventListener('cancel', onCancel)
    const stop = afterOpening(() => element.click())
    return () => {
      stop()
      element.removeEventListener('cancel', onCancel)
    }
  }, [])

  const take = async (chosen: File[]) => {
    onClose()
    const images = capFileCount(chosen, maxSelect).map((file) => readPickedImage(file, new Date(file.lastModified)))
    if (images.length) onConfirm(await Promise.all(images))
  }
  return (
    <input
      ref={input}
      type="file"
      hidden
      aria-label={acceptVideo ? '选择图片或视频' : '选择图片'}
      accept={acceptVideo && !isCamera ? 'image/*,video/*' : 'image/*'}
      multiple={!isCamera}
      capture={isCamera ? 'environment' : undefined}
      onChange={({ target }) => void take([...(target.files ?? [])])}
    />
  )
}

/**
 * Calls `start` after a short delay, when the menu from which the picker was opened has closed. During development,
 * React mounts the picker twice. The delay lets the first one cancel its `start`, so that the camera doesn't open
 * twice.
 */
function afterOpening(start: () => void): () => void {
  const timer = setTimeout(start, 100)
  return () => clearTimeout(timer)
}
