import { LocateFixed, MapPin } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Spinner } from '@/ui/page/Spinner'
import type { NearbyPlace } from '../../places/searchNearbyPlaces'
import { PLACE_MAX_LENGTH } from './DiaryPlaceField'
import type { DiaryPlacePicker } from './useDiaryPlacePicker'

/** Lets the user select a place near the device, or type another one. */
export const DiaryPlaceSheet = ({ picker }: { picker: DiaryPlacePicker }) => (
  <BottomSheet open={picker.isOpen} onClose={picker.close} title="选择地点">
    <div className="grid gap-3">
      <button
        type="button"
        disabled={picker.isLocating}
        onClick={picker.relocate}
        className="ui-control flex min-h-touch items-center gap-3 rounded-inner px-1 text-left text-sm"
      >
        {picker.isLocating ? <Spinner /> : <LocateFixed size={18} aria-hidden className="text-muted-foreground" />}
        {picker.isLocating ? (
          <span>
            正在获取当前位置…
            <span className="block text-xs text-muted-foreground">
              室内定位可能较慢（最长约 30 秒），也可以直接手动填写
            </span>
          </span>
        ) : (
          '重新获取当前位置'
        )}
      </button>
      <OwnPlace onChoose={picker.choose} />
      <NearbyPlaces picker={picker} />
    </div>
  </BottomSheet>
)

function OwnPlace({ onChoose }: { onChoose: (place: string) => void }) {
  const [place, setPlace] = useState('')
  return (
    <form
      className="flex items-center gap-3 pl-1"
      onSubmit={(event) => {
        event.preventDefault()
        onChoose(place)
      }}
    >
      <MapPin size={18} aria-hidden className="shrink-0 text-muted-foreground" />
      <Input
        value={place}
        maxLength={PLACE_MAX_LENGTH}
        aria-label="手动填写地点"
        placeholder="手动填写地点（如：家、公司、星巴克）"
        onChange={(event) => setPlace(event.target.value)}
      />
      <Button type="submit" variant="secondary" disabled={!place.trim()}>
        确定
      </Button>
    </form>
  )
}

function NearbyPlaces({ picker: { error, isLoading, places, reload, choose } }: { picker: DiaryPlacePicker }) {
  if (error)
    return (
      <p role="alert" className="py-6 text-center text-sm text-muted-foreground">
        {error}
        <Button variant="link" size="sm" onClick={reload}>
          重试
        </Button>
      </p>
    )
  if (isLoading)
    return (
      <p role="status" className="flex items-center justify-center gap-2 py-6 text-sm text-muted-foreground">
        <Spinner />
        正在获取附近地点…
      </p>
    )
  if (!places.length)
    return <p className="py-6 text-center text-sm text-muted-foreground">附近没有找到地点，试试重新定位或手动填写</p>
  return (
    <ul>
      {places.map((place) => (
        <li key={place.id}>
          <button
            type="button"
            onClick={() => choose(place.name)}
            className="ui-control flex min-h-row w-full items-center gap-3 rounded-inner px-1 py-2 text-left hover:bg-fill"
          >
            <MapPin size={18} aria-hidden className="shrink-0 text-muted-foreground" />
            <span className="min-w-0">
              <span className="block truncate text-sm">{place.name}</span>
              <span className="block truncate text-xs text-muted-foreground">{describePlace(place)}</span>
            </span>
          </button>
        </li>
      ))}
    </ul>
  )
}

const describePlace = ({ address, distance }: NearbyPlace): string =>
  [address, distance === undefined ? '' : distanceText(distance)].filter(Boolean).join(' · ')

const distanceText = (metres: number): string =>
  metres < 1000 ? `${Math.max(1, Math.round(metres))}m` : `${(metres / 1000).toFixed(1)}km`
