import { useState } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'

interface LivePhotoPlayerProps {
  photo: string
  video: string
  onEnded: () => void
  onError: () => void
}

/** A photo that moves once: the video lies over the still picture as soon as it can play. */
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

/** Some browsers refuse sound that begins later than the press; the picture may move all the same. */
async function play(video: HTMLVideoElement): Promise<void> {
  try {
    await video.play()
  } catch {
    video.muted = true
    await video.play().catch(() => undefined)
  }
}
