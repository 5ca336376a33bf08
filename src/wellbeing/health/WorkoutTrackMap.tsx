/*
 * Loads the recorded points of a workout, then the AMap script, and draws the points as a line on
 * a map. The outcome of that chain is a single state, which decides whether a spinner, a message
 * or just the map is shown. The outer component uses the workout id as the key, so another workout
 * starts again at 'loading' with a new container.
 */
import { MapPinOff } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { AMapMap, AMapScript, LngLat } from '@/records/diary/places/amap'
import { loadAMapScript } from '@/records/diary/places/loadAMapScript'
import { wgs84ToGcj02 } from '@/records/diary/places/wgs84ToGcj02'
import { HealthApi, type TrackPoint } from '@/services/HealthApi'
import { cn } from '@/ui/cn'
import { Spinner } from '@/ui/page/Spinner'

interface WorkoutTrackMapProps {
  workoutId: string
  className?: string
}

/** The recorded track of a workout on a map. */
export const WorkoutTrackMap = (props: WorkoutTrackMapProps) => <Track key={props.workoutId} {...props} />

function Track({ workoutId, className = 'h-80 w-full rounded-inner' }: WorkoutTrackMapProps) {
  const container = useRef<HTMLDivElement>(null)
  const [state, setState] = useState<'loading' | 'drawn' | 'empty' | 'no-track' | 'no-map'>('loading')
  useEffect(() => {
    let isCurrent = true
    let map: AMapMap | undefined
    const show = async () => {
      // A failed request becomes undefined here, while a workout without a track gives an empty
      // list. The check below can so tell 'no-track' from 'empty', and in both cases the map
      // script is not loaded.
      const points = await HealthApi.getWorkoutTrack(workoutId).then(
        (track) => track.points,
        (failure: unknown) => {
          appLogger.error('[Health] Failed to load workout track', { error: failureText(failure) })
          return undefined
        },
      )
      if (!points?.length) return points ? 'empty' : 'no-track'
      try {
        const script = await loadAMapScript()
        // The component may be gone when the script arrives. The ref would then be null and no
        // cleanup would be left to destroy the map, so nothing is drawn.
        if (isCurrent) map = drawTrack(script, container.current!, points)
        return 'drawn'
      } catch (failure) {
        appLogger.error('[Health] Failed to render track map', { error: failureText(failure) })
        return 'no-map'
      }
    }
    void show().then((reached) => isCurrent && setState(reached))
    // If the script is still loading, the flag stops the map from being created and the state from
    // being set. Otherwise the finished map is destroyed.
    return () => {
      isCurrent = false
      map?.destroy()
    }
  }, [workoutId])
  const reason = { empty: '该运动记录没有轨迹数据', 'no-track': '轨迹加载失败', 'no-map': '地图加载失败' }
  return (
    <div className={cn('relative isolate overflow-hidden bg-fill text-primary', className)}>
      <div ref={container} className="absolute inset-0" />
      {state === 'loading' && (
        <span className="absolute inset-0 grid place-items-center">
          <Spinner />
        </span>
      )}
      {state !== 'loading' && state !== 'drawn' && (
        <p className="absolute inset-0 grid place-content-center justify-items-center gap-2 text-sm text-muted-foreground">
          <MapPinOff size={28} strokeWidth={1.5} aria-hidden />
          {reason[state]}
        </p>
      )}
    </div>
  )
}

const MARGIN = 40

function drawTrack(script: AMapScript, container: HTMLElement, points: readonly TrackPoint[]): AMapMap {
  // AMap works with GCJ-02 coordinates, longitude first. Unconverted WGS-84 points would be drawn
  // beside the real roads in mainland China.
  const path = points.map((point): LngLat => {
    const { longitude, latitude } = wgs84ToGcj02(point)
    return [longitude, latitude]
  })
  // The caller has ruled out an empty list, so `path[0]` exists. Centre and zoom are only a start,
  // since `setFitView` below moves the view to the whole line.
  const map = new script.Map(container, { zoom: 14, center: path[0]!, viewMode: '2D', resizeEnable: true })
  const line = new script.Polyline({
    path,
    // The map draws on a canvas, which needs the computed colour instead of a CSS variable.
    strokeColor: getComputedStyle(container).color,
    strokeWeight: 6,
    strokeOpacity: 0.85,
    lineJoin: 'round',
    showDir: true,
  })
  map.add([line])
  map.setFitView([line], true, [MARGIN, MARGIN, MARGIN, MARGIN])
  return map
}
