import { useState } from 'react'

interface LivePhotoPlayerProps {
  photo: string
  video: string
  onEnded: () => void
}

/** A photo that moves once: the film lies over the still picture as soon as it can play. */
export function LivePhotoPlayer({ photo, video, onEnded }: LivePhotoPlayerProps) {
  const [canPlay, setCanPlay] = useState(false)
  return (
    <div className="relative size-full">
      <img src={photo} alt="" className="size-full object-contain" />
      <video
        src={video}
        autoPlay
        playsInline
        onCanPlay={() => setCanPlay(true)}
        onEnded={onEnded}
        className="absolute inset-0 size-full object-contain"
        hidden={!canPlay}
      />
    </div>
  )
}
