import { useState } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'

interface LivePhotoPlayerProps {
  photo: string
  video: string
  onEnded: () => void
  onError: () => void
}

/** A photo that moves once: the film lies over the still picture as soon as it can play. */
export function LivePhotoPlayer({ photo, video, onEnded, onError }: LivePhotoPlayerProps) {
  const [canPlay, setCanPlay] = useState(false)
  return (
    <div className="relative size-full">
      <img {...corsMediaSource(photo)} alt="" className="size-full object-contain" />
      <video
        {...corsMediaSource(video)}
        autoPlay
        playsInline
        onCanPlay={() => setCanPlay(true)}
        onEnded={onEnded}
        onError={onError}
        className="absolute inset-0 size-full object-contain"
        hidden={!canPlay}
      />
    </div>
  )
}
