import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react'
import { captureLoadAnchor, holdLoadAnchor, type LoadAnchor } from './loadAnchor'

/** Keeps the visible messages in place when older ones are added above. Call the returned function before loading. */
export function useScrollAnchor(container: RefObject<HTMLElement | null>, firstId: string | undefined): () => void {
  const anchor = useRef<LoadAnchor>(undefined)
  const release = useRef<() => void>(undefined)
  useLayoutEffect(() => {
    const list = container.current
    if (!anchor.current || !list) return
    release.current?.()
    release.current = holdLoadAnchor(list, anchor.current, (position) => (list.scrollTop = position))
    anchor.current = undefined
  }, [container, firstId])
  useEffect(() => () => release.current?.(), [])
  return () => {
    if (container.current) anchor.current = captureLoadAnchor(container.current)
  }
}
