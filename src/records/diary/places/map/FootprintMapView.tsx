/*
 * Creates one `FootprintMap` in a div after the AMap script has loaded, and destroys it on
 * unmount. The map is kept in state, so that the effects for points and focus run again as soon as
 * it exists. If loading fails, a message covers the div until a later attempt succeeds.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { loadAMapScript } from '../loadAMapScript'
import type { Position } from '../placeTexts'
import { FootprintMap, type SelectPoints } from './FootprintMap'
import type { FootprintPoint } from './FootprintPoint'

interface FootprintMapViewProps {
  points: readonly FootprintPoint[]
  onSelect: SelectPoints
  /** The position to show. Each new object moves the map there, even if the position is the same. */
  focus?: Position
}

export function FootprintMapView({ points, onSelect, focus }: FootprintMapViewProps) {
  const container = useRef<HTMLDivElement>(null)
  const [map, setMap] = useState<FootprintMap>()
  const [hasFailed, setHasFailed] = useState(false)
  // The map is made once but has to call the newest `onSelect`. Listing that as a dependency
  // instead would rebuild the map whenever the callback changes.
  const select = useEffectEvent(onSelect)

  useEffect(() => {
    let made: FootprintMap | undefined
    let isThere = true
    const load = async () => {
      try {
        const script = await loadAMapScript()
        // The script can arrive after unmount, and two attempts can overlap. Only the first to get
        // here creates a map, so `made` is the only one to destroy.
        if (!isThere || !container.current || made) return
        made = new FootprintMap(script, container.current, (chosen) => select(chosen))
        setMap(made)
        setHasFailed(false)
      } catch (failure) {
        appLogger.error('[Map] 高德地图初始化失败', { error: String(failure) })
        if (isThere) setHasFailed(true)
      }
    }
    void load()
    const stopWaiting = whenServerReturns(() => void load())
    return () => {
      isThere = false
      stopWaiting()
      made?.destroy()
    }
  }, [])
  // Points that arrived before the map are shown too, because setting `map` triggers this effect.
  useEffect(() => map?.show(points), [map, points])
  useEffect(() => {
    if (focus) map?.focus(focus)
  }, [map, focus])

  return (
    <>
      <div ref={container} data-testid="footprint-map" className="absolute inset-0" />
      {hasFailed && (
        <p
          role="alert"
          className="absolute inset-0 grid place-items-center bg-background text-sm text-muted-foreground"
        >
          地图加载失败，请稍后重试
        </p>
      )}
    </>
  )
}
