/*
 * Loads the footprint points and shows them on a full-height map, with a sheet for the place that
 * was tapped. A tap reaches `choose`, which keeps only ids; the sheet's points are then derived
 * from those ids and the loaded data in each render where either has changed. The locate button
 * goes a separate way: it asks the device for a position and hands it to the map as `focus`,
 * without touching the chosen place.
 */
import { LocateFixed } from 'lucide-react'
import { useMemo, useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { apiClient } from '@/core/http/apiClient'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { PageHeader } from '@/ui/page/PageHeader'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { Spinner } from '@/ui/page/Spinner'
import type { Position } from '../placeTexts'
import { useGeolocation } from '../useGeolocation'
import { FootprintMapView } from './FootprintMapView'
import { FootprintPlaceSheet } from './FootprintPlaceSheet'
import { newestFirst, type FootprintPoint } from './FootprintPoint'

/**
 * One shared array keeps `points` identical between renders while there is no data. A new `[]`
 * each time would rerun the memo below and the map's effect on `points`.
 */
const NONE: FootprintPoint[] = []
const NO_IDS: ReadonlySet<string> = new Set()

/** A map of the places where the user has written diaries and taken photos. */
export function FootprintMapPage() {
  const { data, isInitialLoading, error } = useLocalFirstQuery<FootprintPoint[]>({
    key: ['map', 'points'],
    schema: 1,
    policy: { isLarge: true },
    fetcher: async () => (await apiClient.get<{ points: FootprintPoint[] }>('/map/points')).points,
  })
  const isOnline = useOnlineStatus()
  const [chosenIds, setChosenIds] = useState<ReadonlySet<string>>(NO_IDS)
  const [focus, setFocus] = useState<Position>()
  const { isLoading: isLocating, getLocation, errorRef } = useGeolocation()
  const isOnView = useIsOnView()
  const points = data ?? NONE
  // Read from the loaded points, because the user may correct or delete a photo in the image viewer meanwhile.
  const chosen = useMemo(() => newestFirst(points.filter(({ id }) => chosenIds.has(id))), [points, chosenIds])

  const goBack = () => navigateBack(appRouter)
  const showOwnPlace = async () => {
    // Moving the map needs only coordinates, so the search for a place name is skipped.
    const place = await getLocation({ resolveAddress: false })
    // `getLocation` returns a new object each time, so a second press moves the map back even if
    // the device hasn't moved. The message comes from the ref, because this closure still holds
    // the state of an earlier render.
    if (place) setFocus(place)
    else if (isOnView.current) toast.error(errorRef.current)
  }
  // Needs at least one point. Several points are taken as they are, while a single one is widened
  // to all points at its position.
  const choose = ([first, ...others]: readonly FootprintPoint[]) => {
    // Rounding to six decimals joins points about a decimetre apart: 31.2304161 and 31.2304164
    // both become "31.230416".
    const isHere = (point: FootprintPoint) =>
      point.latitude.toFixed(6) === first!.latitude.toFixed(6) &&
      point.longitude.toFixed(6) === first!.longitude.toFixed(6)
    const here = others.length ? [first!, ...others] : points.filter(isHere)
    // An id whose point has gone from the data drops out of `chosen`, and the sheet closes when
    // none is left.
    setChosenIds(new Set(here.map(({ id }) => id)))
  }
  return (
    <PageRoot className={`${FULL_HEIGHT} [--content-max-w:none]`}>
      <PageHeader title="足迹地图" onBack={goBack} />
      {/* `isolate` keeps the map's own layers below those of the page. */}
      <div className="relative isolate min-h-0 grow overflow-hidden bg-fill">
        <FootprintMapView points={points} onSelect={choose} focus={focus} />
        {isInitialLoading && (
          <div className="pointer-events-none absolute inset-0 grid place-items-center">
            <Spinner />
          </div>
        )}
        <div className="pointer-events-none absolute inset-x-0 top-3 flex flex-col items-center gap-2 px-gutter">
          {!data && !isInitialLoading && error && <Notice>足迹数据加载失败，请稍后重试</Notice>}
          {data?.length === 0 && <Notice>还没有带位置记录的日记或照片</Notice>}
          {!isOnline && !isInitialLoading && <Notice>离线：地图底图需要联网，这里显示的是上次加载到的足迹点位</Notice>}
        </div>
        <button
          type="button"
          aria-label="回到我的位置"
          title="回到我的位置"
          disabled={isLocating}
          onClick={() => void showOwnPlace()}
          data-surface="raised"
          data-keep-clear="edge"
          className="absolute right-gutter bottom-[calc(var(--safe-area-bottom)+1.5rem)] grid size-11 place-items-center rounded-full"
        >
          {isLocating ? <Spinner /> : <LocateFixed size={20} aria-hidden />}
        </button>
      </div>
      <FootprintPlaceSheet points={chosen} onClose={() => setChosenIds(NO_IDS)} />
    </PageRoot>
  )
}

/**
 * The error and the empty notice exclude each other, as one needs missing data and the other an
 * empty list. The offline notice can appear beside either.
 */
const Notice = ({ children }: { children: string }) => (
  <p role="status" data-surface="overlay" className="rounded-full px-4 py-2 text-center text-xs text-balance">
    {children}
  </p>
)
