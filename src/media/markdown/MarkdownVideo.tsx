/*
 * Shows a film link from a text as a clickable card and opens the full-screen player on request.
 * `MarkdownVideo` splits the link into address, poster key and duration, and gives the resolved
 * addresses to both the card and the player. The card tries the poster first, then a frame of the
 * film, then an icon; each failed load moves it one step further. The measurements of whatever
 * loads flow back into the card's size.
 */
import { Film, Play } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { corsMediaSource } from '@/core/base/corsMedia'
import { formatVideoDuration, videoThumbSize } from '../video/videoTexts'
import { useAssetUrlResolver } from './ImageGallery'
import { ossImageUrlForKey, parseMarkdownVideoSrc } from './mediaAddresses'

/**
 * `lazy` needs a module with a `default` export, so the named export is wrapped in one. The import
 * starts when the player is first rendered, which is after the first click.
 */
const FullscreenVideoPlayer = lazy(async () => ({
  default: (await import('../video/FullscreenVideoPlayer')).FullscreenVideoPlayer,
}))

/** A film in a text: its poster, which opens the player. */
export function MarkdownVideo({ src, alt = '' }: { src: string; alt?: string }) {
  const [isPlaying, setIsPlaying] = useState(false)
  const resolve = useAssetUrlResolver()
  const { cleanSrc, posterKey, durationSec } = parseMarkdownVideoSrc(src)
  const url = resolve(cleanSrc)
  const poster = posterKey ? ossImageUrlForKey(posterKey) : undefined
  return (
    <>
      <VideoPosterCard
        src={url}
        poster={poster}
        durationSec={durationSec}
        label={alt}
        onClick={() => setIsPlaying(true)}
      />
      {isPlaying && (
        <Suspense>
          <FullscreenVideoPlayer src={url} poster={poster} onClose={() => setIsPlaying(false)} />
        </Suspense>
      )}
    </>
  )
}

interface VideoPosterCardProps {
  src: string
  poster?: string
  durationSec?: number
  label: string
  onClick: () => void
}

/**
 * In the film's address, `#t=0.1` asks the browser for the frame at 0.1 seconds, so that a card
 * without a poster still shows a picture although only metadata is preloaded.
 */
function VideoPosterCard({ src, poster, durationSec, label, onClick }: VideoPosterCardProps) {
  // An address that is missing at the start counts as failed. Without a poster the state begins as
  // `{ poster: true, film: false }`, so the film's frame is tried at once. The flags only change
  // to true, so the fallbacks can't alternate.
  const [hasFailed, setHasFailed] = useState({ poster: !poster, film: !src })
  // Stays undefined until the poster or the film has loaded; until then `videoThumbSize` has to
  // choose a size without measurements.
  const [natural, setNatural] = useState<[number, number]>()
  const { width, height } = videoThumbSize(natural?.[0], natural?.[1])
  const duration = formatVideoDuration(durationSec)
  // `Array.from` splits by code points, so the cut after 20 can't halve an emoji that takes two
  // UTF-16 units, as `label.slice(0, 20)` could.
  const hint = Array.from(label.trim()).slice(0, 20).join('')
  return (
    <button
      type="button"
      aria-label={hint ? `播放视频：${hint}` : '播放视频'}
      className="relative my-2 block max-w-full overflow-hidden rounded-inner bg-muted"
      style={{ width, height }}
      onClick={(event) => {
        // Keeps the click from also triggering handlers of the elements around the text.
        event.stopPropagation()
        onClick()
      }}
    >
      {!hasFailed.poster ? (
        <img
          {...corsMediaSource(poster!)}
          alt="视频封面"
          className="size-full object-cover"
          onLoad={({ currentTarget }) => setNatural([currentTarget.naturalWidth, currentTarget.naturalHeight])}
          onError={() => setHasFailed((now) => ({ ...now, poster: true }))}
        />
      ) : !hasFailed.film ? (
        <video
          {...corsMediaSource(`${src}#t=0.1`)}
          muted
          playsInline
          preload="metadata"
          className="size-full object-cover"
          onLoadedMetadata={({ currentTarget }) => setNatural([currentTarget.videoWidth, currentTarget.videoHeight])}
          onError={() => setHasFailed((now) => ({ ...now, film: true }))}
        />
      ) : (
        <Film size={32} className="mx-auto text-muted-foreground" aria-hidden />
      )}
      <span className="absolute inset-0 m-auto flex size-12 items-center justify-center rounded-full bg-scrim text-white">
        <Play size={20} aria-hidden />
      </span>
      {duration && (
        <span className="absolute right-2 bottom-2 rounded-full bg-scrim px-2 text-2xs text-white tabular-nums">
          {duration}
        </span>
      )}
    </button>
  )
}
