import { useState } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'

interface LivePhotoPlayerProps {
  photo: string
  video: string
  onEnded: () => void
  onError: () => void
}

/** Plays a live photo once: the video covers the photo as soon as it can play. */
export function LivePhotoPlayer({ photo, video, onEnded, onError }: LivePhotoPlayerProps) {
  const [canPlay, setCanPlay] = useState(false)
  return (
    <div className="relative size-full">
      <img {...corsMediaSource(photo)} alt="" className="size-full object-contain" />
      <video
        {...corsMediaSource(video)}
        playsInline
        onCanPlay={({ currentTarget }) => {
          setCanPlay(true)
          void play(currentTarget)
        }}
        onEnded={onEnded}
        onError={onError}
        className="absolute inset-0 size-full object-contain"
        hidden={!canPlay}
      />
    </div>
  )
}

/** Some browsers refuse to play sound if the tap was too long ago, but still play a muted video. */
async function play(video: HTMLVideoElement): Promise<void> {
  try {
    await video.play()
  } catch {
    video.muted = true
    await video.play().catch(() => undefined)
  }
}
