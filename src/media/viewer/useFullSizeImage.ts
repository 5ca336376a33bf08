import { useEffect, useRef } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { warmMediaCache } from '@/localdata/files/mediaWarmup'
import { addressAt, metadataAt } from './viewerSlides'

/** Loads the full-size picture for the current slide. The thumbnail stays until then, and if loading fails. */
export function useFullSizeImage(index: number): void {
  const state = useImageViewerStore((store) => store.state)
  const shown = state && addressAt(state, index)
  const load = state && metadataAt(state, index).originalLoader
  const loading = useRef(new Set<number>())
  const current = useRef(-1)
  /**
   * The URLs of the full-size pictures that have been loaded. Slides with these URLs don't load again. Otherwise the
   * loading would never end, because the same picture may get a new URL each time.
   */
  const whole = useRef(new Set<string | undefined>())

  useEffect(() => {
    current.current = index
    return () => void (current.current = -1)
  }, [index])

  useEffect(() => {
    const underWay = loading.current
    const done = whole.current
    if (!load || underWay.has(index) || done.has(shown) || networkStatusMonitor.get().state === 'offline') return
    underWay.add(index)
    load()
      .then((url) => {
        if (!url || url === shown || current.current !== index) return
        done.add(url)
        replaceAddress(index, shown, url)
      })
      .catch((failure: unknown) =>
        appLogger.warn('[ImageViewer] 原图懒加载失败（保留缩略图）', { index, error: String(failure) }),
      )
      .finally(() => underWay.delete(index))
  }, [index, shown, load])
}

/** Replaces the URL of a slide, unless the slide shows another picture by now. */
function replaceAddress(index: number, shown: string | undefined, url: string): void {
  const { state, setState } = useImageViewerStore.getState()
  if (!state || addressAt(state, index) !== shown) return
  if (state.urls?.length) setState({ urls: state.urls.map((each, place) => (place === index ? url : each)) })
  else setState({ url })
  if (!state.vaultMode) void warmMediaCache(url)
}
