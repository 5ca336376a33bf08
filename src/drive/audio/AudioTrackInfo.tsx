import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { formatDurationClock } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'

interface AudioTrackInfoProps {
  track: AudioTrack
  duration: number
  caption?: string
  /** How far the user has dragged this component with a finger, in px. */
  offset: number
  /** Whether the user has swiped to the next track. The track then slides up into view, otherwise down. */
  isNext: boolean
}

const TRAVEL_PX = 60

/** The current track with its subtitle. When the track changes, the old one slides out before the new one slides in. */
export function AudioTrackInfo({ track, duration, caption, offset, isNext }: AudioTrackInfoProps) {
  const block = useRef<HTMLDivElement>(null)
  const [last, setShown] = useState(track)
  // The track may have been renamed.
  const shown = last.id === track.id ? track : last
  const direction = isNext ? -1 : 1
  const change = useEffectEvent(() => setShown(track))
  const move = useEffectEvent((from: number, to: number, duration: number) => {
    const at = (place: number) => ({ transform: `translateY(${place * direction}px)`, opacity: place ? 0 : 1 })
    return block.current?.animate([at(from), at(to)], { duration, easing: 'ease-out' })
  })
  useEffect(() => {
    if (track.id === shown.id) return
    if (prefersReducedMotion()) {
      const timer = setTimeout(change)
      return () => clearTimeout(timer)
    }
    const leaving = move(0, TRAVEL_PX, 250)
    const arrive = () => {
      change()
      move(-TRAVEL_PX, 0, 300)
    }
    leaving?.addEventListener('finish', arrive)
    return () => leaving?.removeEventListener('finish', arrive)
  }, [track.id, shown.id])

  const title = shown.title || shown.filename || '音频'
  const length = shown.id === track.id ? duration : (shown.duration ?? 0)
  const facts = [
    shown.filename !== title && shown.filename,
    length > 0 && formatDurationClock(length),
    shown.size && formatFileSize(shown.size),
  ]
  return (
    <div
      ref={block}
      style={
        offset
          ? { transform: `translateY(${offset}px)`, opacity: 1 - Math.min(0.6, Math.abs(offset) / 420) }
          : undefined
      }
      className="pt-6"
    >
      <h2 className="line-clamp-3 text-xl font-semibold text-balance wrap-anywhere">{title}</h2>
      {shown.artist && <p className="text-sm text-muted-foreground">{shown.artist}</p>}
      <p className="truncate pt-1 text-xs text-muted-foreground tabular-nums">{facts.filter(Boolean).join(' · ')}</p>
      <div className="[@media(max-height:30rem)]:hidden">
        <p className="mt-4 line-clamp-4 h-30 font-serif text-[1.0625rem]/7.5 text-pretty [@media(max-height:44rem)]:line-clamp-2 [@media(max-height:44rem)]:h-15">
          {caption}
        </p>
      </div>
    </div>
  )
}
