/*
 * Draws the still picture of a video with its play sign, length, upload progress or error on top.
 * The picture is the cover if there is one, then the first frame of the video itself, then an
 * icon. Each source that fails is remembered in `failed`, which moves the choice on to the next
 * one. The picture that loads reports its natural size through `onSize`.
 */
import { LoaderCircle, Play, Video } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'
import { formatDurationClock } from '@/core/text/dateTexts'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { useCorsSource } from '../useCorsSource'
import { formatVideoDuration } from './videoTexts'

interface VideoPosterProps {
  url?: string
  cover?: string
  duration?: number
  isSending?: boolean
  /** Progress of the upload, from 0 to 100. */
  progress?: number
  hasError?: boolean
  /** The video is one of several in a message: its status then says "upload" instead of "send". */
  isInSet?: boolean
  onSize?: (width: number, height: number) => void
}

/** The picture of a video before it plays, with the progress of its upload. */
export function VideoPoster(props: VideoPosterProps) {
  const { url, cover, duration, isSending, progress, hasError, onSize } = props
  const verb = props.isInSet ? '上传' : '发送'
  // Holds addresses instead of a flag, so a failed cover doesn't rule out the video, and a new
  // address in the props gets its own attempt.
  const [failed, setFailed] = useState<string[]>([])
  const fail = (address: string) => setFailed((known) => [...known, address])
  // Within a set, a positive duration is written as a clock. In all other cases, including a
  // missing duration or 0, `formatVideoDuration` decides, and an empty result hides the label.
  const length =
    props.isInSet && duration && duration > 0 ? formatDurationClock(duration) : formatVideoDuration(duration)
  // Doesn't depend on whether a picture could be loaded: if cover and video both fail, the play
  // sign stays and the placeholder icon is left out.
  const canPlay = url && !hasError && !isSending
  // While sending, a progress of 0 or undefined shows the words for "in progress" and no bar, and
  // 40 shows "40%" with the bar.
  return (
    <>
      {cover && !failed.includes(cover) ? (
        <img
          {...corsMediaSource(cover)}
          alt="视频封面"
          draggable={false}
          className="size-full object-cover"
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => onSize?.(naturalWidth, naturalHeight)}
          onError={() => fail(cover)}
        />
      ) : url && !failed.includes(url) ? (
        <FirstFrame url={url} onSize={onSize} onError={() => fail(url)} />
      ) : (
        !canPlay && <Video size={24} aria-hidden className="absolute inset-0 m-auto text-muted-foreground" />
      )}
      {canPlay && (
        <span className="absolute inset-0 m-auto grid size-11 place-items-center rounded-full bg-black/50 text-white">
          <Play size={20} fill="currentColor" aria-hidden />
        </span>
      )}
      {length && !isSending && (
        <span className="absolute right-2 bottom-2 rounded-full bg-scrim px-2 text-2xs text-white tabular-nums">
          {length}
        </span>
      )}
      {isSending && (
        <span
          role="status"
          className="absolute inset-0 flex flex-col items-center justify-center gap-1.5 bg-black/40 text-xs text-white tabular-nums"
        >
          <LoaderCircle size={20} aria-hidden className="animate-spin" />
          {progress ? `${progress}%` : `${verb}中`}
          {progress ? (
            <ProgressBar value={progress} ariaLabel="上传进度" className="absolute inset-x-2 bottom-2" />
          ) : null}
        </span>
      )}
      {hasError && (
        <span className="absolute inset-0 grid place-items-center bg-black/60 text-xs text-white">{verb}失败</span>
      )}
    </>
  )
}

interface FirstFrameProps extends Pick<VideoPosterProps, 'onSize'> {
  url: string
  onError: () => void
}

/**
 * Lets the browser draw the frame by loading a muted video that never plays.
 */
function FirstFrame({ url, onSize, onError }: FirstFrameProps) {
  const film = useRef<HTMLVideoElement>(null)
  const { source, retryWithoutCors } = useCorsSource(url)
  // The width is 0 until the metadata is loaded, and then nothing is reported. Both the load event
  // and the effect call this, so `onSize` may get the same size twice.
  const measure = () => {
    const { videoWidth = 0, videoHeight = 0 } = film.current ?? {}
    if (videoWidth) onSize?.(videoWidth, videoHeight)
  }
  // Lets the effect run for a new `url` alone and still call the latest `onSize`.
  const measureEarly = useEffectEvent(measure)
  // The metadata of a cached video may be loaded before React has attached `onLoadedMetadata`, so it is also read here.
  useEffect(() => measureEarly(), [url])
  // `src` must come after the spread to replace the plain address in `source`. The fragment
  // `#t=0.1` makes the browser show the picture at 0.1 seconds.
  return (
    <video
      ref={film}
      {...source}
      src={`${source.src}#t=0.1`}
      muted
      playsInline
      preload="metadata"
      className="size-full object-cover"
      onLoadedMetadata={measure}
      onError={() => {
        // As long as `retryWithoutCors` returns true, the error stays here and the element remains
        // for another attempt. Otherwise the parent marks the address as failed and removes this
        // component.
        if (!retryWithoutCors()) onError()
      }}
    />
  )
}
