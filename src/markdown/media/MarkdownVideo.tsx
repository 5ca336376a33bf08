import { useState } from 'react'
import { truncateText } from '@/core/text/plainText'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { VideoPoster } from '@/media/video/VideoPoster'
import { videoThumbSize } from '@/media/video/videoTexts'
import { useAssetUrlResolver } from './ImageGallery'
import { ossImageUrlForKey, parseMarkdownVideoSrc } from './mediaAddresses'

/** Shows the poster of a video in a text. A tap on it opens the player. */
export function MarkdownVideo({ src, alt = '' }: { src: string; alt?: string }) {
  const [isPlaying, setIsPlaying] = useState(false)
  const resolve = useAssetUrlResolver()
  const { cleanSrc, fileId, posterKey, durationSec } = parseMarkdownVideoSrc(src)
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
        <FullscreenVideoPlayer
          src={url}
          poster={poster}
          fileId={fileId}
          duration={durationSec}
          onClose={() => setIsPlaying(false)}
        />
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

function VideoPosterCard({ src, poster, durationSec, label, onClick }: VideoPosterCardProps) {
  const [natural, setNatural] = useState<[number, number]>()
  const hint = truncateText(label.trim(), 20, '')
  return (
    <button
      type="button"
      aria-label={hint ? `播放视频：${hint}` : '播放视频'}
      className="relative my-2 block max-w-full overflow-hidden rounded-inner bg-fill"
      style={videoThumbSize(...(natural ?? []))}
      onClick={(event) => {
        event.stopPropagation()
        onClick()
      }}
    >
      <VideoPoster url={src} cover={poster} duration={durationSec} onSize={(...size) => setNatural(size)} />
    </button>
  )
}
