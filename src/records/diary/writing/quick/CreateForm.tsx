import { Heart, Image, LocateFixed, MapPin, Mic, Send, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { formatDurationClock } from '@/core/text/dateTexts'
import { ImagePicker } from '@/media/picker/ImagePicker'
import type { PickedImage } from '@/media/picker/PickedImage'
import { useVoiceRecording } from '@/media/voice/useVoiceRecording'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { Spinner } from '@/ui/page/Spinner'
import type { Position } from '../../places/placeTexts'
import { useGeolocation } from '../../places/useGeolocation'
import { MOODS } from '../facts/moods'
import { TagSelector } from './TagSelector'

interface FormPhoto {
  id: string
  url: string
  /** The object URL of the picked file. */
  preview: string
}

export interface QuickRecord {
  content: string
  location: string
  coordinates?: Position
  mood: string
  tags: string[]
  images: FormPhoto[]
}

interface CreateFormProps {
  onSubmit?: (record: QuickRecord) => void
  onCancel: () => void
}

const EMPTY: QuickRecord = { content: '', location: '', mood: '', tags: [], images: [] }

/**
 * A short form to record a moment: text, photos, place, mood and tags. `onSubmit` decides what happens with the record.
 */
export function CreateForm({ onSubmit, onCancel }: CreateFormProps) {
  const [record, setRecord] = useState(EMPTY)
  const change = (part: Partial<QuickRecord>) => setRecord((now) => ({ ...now, ...part }))
  const [isPicking, setIsPicking] = useState(false)
  const { uploadImage, uploadLivePhoto, isUploading, isCompressing, error } = useMediaUpload()
  const isBusy = isUploading || isCompressing
  const { content, images } = record

  const addPhoto = async ({ file, videoFile, exif }: PickedImage) => {
    const preview = URL.createObjectURL(file)
    try {
      const { id, url } = videoFile
        ? (await uploadLivePhoto(file, videoFile, exif)).image
        : await uploadImage(file, exif)
      setRecord((now) => ({ ...now, images: [...now.images, { id, url, preview }] }))
    } catch (failure) {
      URL.revokeObjectURL(preview)
      appLogger.error('[CreateForm] 上传失败', { error: failureText(failure) })
    }
  }
  const addPhotos = async (picked: readonly PickedImage[]) => {
    for (const image of picked) await addPhoto(image)
  }
  const removePhoto = (photo: FormPhoto) => {
    URL.revokeObjectURL(photo.preview)
    setRecord((now) => ({ ...now, images: now.images.filter((each) => each !== photo) }))
  }
  return (
    <div className="grid gap-4">
      <Textarea
        rows={6}
        value={content}
        aria-label="此刻的想法"
        placeholder="记录此刻的想法..."
        onChange={(event) => change({ content: event.target.value })}
      />
      <div className="flex gap-2">
        <Button variant="secondary" disabled={isBusy} onClick={() => setIsPicking(true)}>
          {isCompressing ? <Spinner /> : <Image size={18} aria-hidden />}
          {isCompressing ? '压缩中...' : '图片'}
        </Button>
        <TalkButton
          onSpoken={(seconds) =>
            setRecord((now) => ({ ...now, content: `${now.content}[语音消息 ${formatDurationClock(seconds)}] ` }))
          }
        />
      </div>
      <ImagePicker
        open={isPicking}
        onClose={() => setIsPicking(false)}
        onConfirm={(picked) => void addPhotos(picked)}
      />
      {error && (
        <p role="alert" className="rounded-inner bg-destructive-soft px-3 py-2 text-sm text-destructive">
          {error}
        </p>
      )}
      {images.length > 0 && (
        <div className="grid grid-cols-2 gap-2">
          {images.map((photo, at) => (
            <div key={photo.id} className="relative aspect-square overflow-hidden rounded-inner bg-fill">
              <img src={photo.preview} alt={`图片 ${at + 1}`} className="size-full object-cover" />
              {isUploading && at === images.length - 1 && <Spinner className="absolute inset-0 m-auto" />}
              <button
                type="button"
                aria-label={`移除图片 ${at + 1}`}
                onClick={() => removePhoto(photo)}
                className="absolute top-2 right-2 grid size-8 place-items-center rounded-full bg-black/55 text-white"
              >
                <X size={16} aria-hidden />
              </button>
            </div>
          ))}
        </div>
      )}
      <PlaceField onChange={change} />
      <section aria-label="心情" className="grid gap-2">
        <h3 className="flex items-center gap-1.5 text-sm">
          <Heart size={16} aria-hidden className="text-muted-foreground" />
          心情
        </h3>
        <div className="grid grid-cols-3 gap-2">
          {MOODS.slice(0, 6).map(([label, emoji]) => (
            <button
              key={label}
              type="button"
              aria-pressed={record.mood === label}
              onClick={() => change({ mood: label })}
              className={cn(
                'ui-control grid min-h-16 place-content-center justify-items-center rounded-inner border border-transparent text-sm',
                record.mood === label ? 'border-primary-line bg-primary-soft' : 'bg-fill hover:bg-fill-hover',
              )}
            >
              <span aria-hidden className="text-xl">
                {emoji}
              </span>
              {label}
            </button>
          ))}
        </div>
      </section>
      <TagSelector selectedTags={record.tags} content={content} onTagsChange={(tags) => change({ tags })} />
      <div className="flex gap-3">
        <Button variant="secondary" className="flex-1" onClick={onCancel}>
          取消
        </Button>
        <Button className="flex-1" disabled={!content.trim() || isBusy} onClick={() => onSubmit?.(record)}>
          <Send size={16} aria-hidden />
          发布
        </Button>
      </div>
    </div>
  )
}

/** A shorter press is a mistake, so its recording is discarded. */
const MIN_PRESS_MS = 200
const CANCEL_SLIDE_PX = 60

/** Records speech while the user holds the button. Sliding up discards the recording. */
function TalkButton({ onSpoken }: { onSpoken: (seconds: number) => void }) {
  const { isRecording, recordingTime, startRecording, stopRecording } = useVoiceRecording({
    onAudioReady: ({ url, duration }) => {
      URL.revokeObjectURL(url)
      onSpoken(duration)
    },
  })
  const press = useRef<{ at: number; y: number }>(undefined)
  const end = (isDiscarded: boolean) => {
    if (!press.current) return
    const isSlip = Date.now() - press.current.at < MIN_PRESS_MS
    press.current = undefined
    stopRecording(isDiscarded || isSlip)
  }
  return (
    <Button
      variant="secondary"
      className={cn('touch-none select-none', isRecording && 'bg-primary-soft text-primary')}
      onContextMenu={(event) => event.preventDefault()}
      onPointerDown={(event) => {
        press.current = { at: Date.now(), y: event.clientY }
        void startRecording()
      }}
      onPointerUp={(event) => end((press.current?.y ?? 0) - event.clientY > CANCEL_SLIDE_PX)}
      onPointerLeave={() => end(false)}
      onPointerCancel={() => end(true)}
    >
      <Mic size={18} aria-hidden className={cn(isRecording && 'animate-breathe')} />
      {isRecording ? `录音中 ${recordingTime}s` : '按住说话'}
    </Button>
  )
}

function PlaceField({ onChange }: { onChange: (place: Pick<QuickRecord, 'location' | 'coordinates'>) => void }) {
  const [shown, setShown] = useState('')
  const { getLocation, isLoading, error } = useGeolocation()
  const locate = async () => {
    const found = await getLocation()
    if (!found) return
    const { location, shortLocation, latitude, longitude } = found
    setShown(shortLocation)
    onChange({ location, coordinates: { latitude, longitude } })
  }
  return (
    <section className="grid gap-2">
      <h3 className="text-sm">位置</h3>
      <div className="relative">
        <MapPin size={16} aria-hidden className="absolute inset-y-0 left-3 my-auto text-muted-foreground" />
        <Input
          value={shown}
          disabled={isLoading}
          aria-label="位置"
          placeholder={isLoading ? '正在获取位置...' : '添加位置...'}
          className="px-10"
          onChange={({ target: { value } }) => {
            setShown(value)
            onChange({ location: value, coordinates: undefined })
          }}
        />
        <button
          type="button"
          title="获取位置"
          aria-label="获取位置"
          disabled={isLoading}
          onClick={() => void locate()}
          className="absolute inset-y-0 right-0 grid w-10 place-items-center text-muted-foreground"
        >
          {isLoading ? <Spinner /> : <LocateFixed size={18} aria-hidden />}
        </button>
      </div>
      {error && (
        <p role="alert" className="text-xs text-destructive">
          {error}
        </p>
      )}
    </section>
  )
}
