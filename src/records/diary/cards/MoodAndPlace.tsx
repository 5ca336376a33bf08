import { Heart, MapPin } from 'lucide-react'
import { cn } from '@/ui/cn'

interface MoodAndPlaceProps {
  mood?: string | null
  place?: string
}

/** The mood and the place of a diary, each with its icon, in one line. */
export const MoodAndPlace = ({ mood, place }: MoodAndPlaceProps) => (
  <>
    {mood && (
      <span className={cn('inline-flex min-w-0 items-center gap-1', place && 'max-w-1/2 shrink-0')}>
        <Heart size={14} aria-hidden className="shrink-0" />
        <span className="truncate">{mood}</span>
      </span>
    )}
    {place && (
      <span className="inline-flex min-w-0 items-center gap-1">
        <MapPin size={14} aria-hidden className="shrink-0" />
        <span className="truncate">{place}</span>
      </span>
    )}
  </>
)
