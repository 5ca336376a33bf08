import { LocateFixed, MapPin } from 'lucide-react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Spinner } from '@/ui/page/Spinner'
import { FACT_CHIP_CLASS } from './factChip'

export const PLACE_MAX_LENGTH = 20

interface DiaryPlaceFieldProps {
  place: string
  onChange: (place: string) => void
  isLocating: boolean
  onOpenPicker: () => void
}

/** The place of a diary, as a field to type in and a button that opens the picker. */
export function DiaryPlaceField({ place, onChange, isLocating, onOpenPicker }: DiaryPlaceFieldProps) {
  const hint = isLocating ? '定位中…可手动填写' : '地点'
  return (
    // The chip's width hardly depends on the name, so that the row doesn't wrap differently when the place is found.
    <span className={cn(FACT_CHIP_CLASS, 'max-w-max min-w-32 flex-1 pr-1')}>
      <label className="inline-flex min-w-0 grow cursor-text items-center gap-1.5">
        <MapPin size={18} aria-hidden className="shrink-0 text-muted-foreground" />
        <span className="group relative min-w-8 grow">
          {/* Shown while the field has no focus, because an input would cut off a long name without an ellipsis. */}
          <span aria-hidden className="block truncate whitespace-pre group-focus-within:invisible">
            {place || hint}
          </span>
          <input
            value={place}
            maxLength={PLACE_MAX_LENGTH}
            placeholder={hint}
            aria-label="地点"
            className="absolute inset-0 w-full bg-transparent opacity-0 outline-none placeholder:text-foreground focus:opacity-100"
            onChange={(event) => onChange(event.target.value)}
          />
        </span>
      </label>
      <button
        type="button"
        aria-label="选择地点"
        aria-busy={isLocating}
        title={isLocating ? '正在定位，点此查看/手动选择地点' : '选择地点'}
        onClick={onOpenPicker}
        className={cn(TOUCH_AREA, 'grid size-7 shrink-0 place-items-center rounded-full text-muted-foreground')}
      >
        {isLocating ? <Spinner /> : <LocateFixed size={18} aria-hidden />}
      </button>
    </span>
  )
}
