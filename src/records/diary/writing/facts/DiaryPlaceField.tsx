import { MapPin } from 'lucide-react'
import { cn } from '@/ui/cn'
import { FACT_CHIP_CLASS } from './factChip'

export const PLACE_MAX_LENGTH = 20

interface DiaryPlaceFieldProps {
  place: string
  onChange: (place: string) => void
}

/** Where it was. */
export const DiaryPlaceField = ({ place, onChange }: DiaryPlaceFieldProps) => (
  <label className={cn(FACT_CHIP_CLASS, 'min-w-0 cursor-text')}>
    <MapPin size={18} aria-hidden className="shrink-0 text-muted-foreground" />
    <span className="relative min-w-8">
      <span aria-hidden className="invisible whitespace-pre">
        {place || '地点'}
      </span>
      <input
        value={place}
        maxLength={PLACE_MAX_LENGTH}
        placeholder="地点"
        aria-label="地点"
        className="absolute inset-0 w-full bg-transparent outline-none placeholder:text-foreground"
        onChange={(event) => onChange(event.target.value.slice(0, PLACE_MAX_LENGTH))}
      />
    </span>
  </label>
)
