import { Heart, MapPin } from 'lucide-react'

interface MoodAndPlaceProps {
  mood?: string | null
  place?: string
}

/** How one felt and where one was, in one line of facts. */
export const MoodAndPlace = ({ mood, place }: MoodAndPlaceProps) => (
  <>
    {mood && (
      <span className="inline-flex shrink-0 items-center gap-1">
        <Heart size={14} aria-hidden />
        {mood}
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
