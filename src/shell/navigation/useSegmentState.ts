import { useEffect, useEffectEvent, useState } from 'react'
import { isSameRoute } from '@/core/pages/routePath'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { onTabRetap, setSegmentUrl, subscribeSegmentChange, useSegmentLocation } from './segmentUrl'

interface SegmentStateOptions<Segment extends string> {
  path: string
  /** Returns the segment for a query string. Each page decides what to show if the query names none. */
  resolve: (query: URLSearchParams) => Segment
  hrefFor: (segment: Segment) => string
  /** The segment that a tap on the active tab opens. */
  defaultSegment: Segment
  /** The name under which the device remembers the last segment. */
  persistKey?: string
  isSegment?: (value: string) => boolean
  hasUrlSegment?: (query: URLSearchParams) => boolean
}

const storeKey = (persistKey: string) => `velmorine:segment:${persistKey}`

/** The current segment of a page. It follows the URL, and is written to the URL and to the device's storage. */
export function useSegmentState<Segment extends string>(options: SegmentStateOptions<Segment>) {
  const { path, resolve, hrefFor, defaultSegment, persistKey, isSegment, hasUrlSegment } = options
  const { pathname, search } = useSegmentLocation()
  const isOwnPage = isSameRoute(pathname, path)
  const query = new URLSearchParams(search)
  const isExplicit = hasUrlSegment ? hasUrlSegment(query) : query.has('seg')
  const urlSegment = resolve(query)

  const [segment, setSegment] = useState<Segment>(() => {
    const remembered = !isExplicit && persistKey ? keyValueStore.read(storeKey(persistKey)) : null
    return remembered && (isSegment?.(remembered) ?? true) ? (remembered as Segment) : urlSegment
  })
  // The segment only follows the URL if one of these values has changed. Otherwise opening the detail pane, which also
  // changes the URL, could switch the segment.
  const named = `${isOwnPage} ${isExplicit} ${urlSegment}`
  const [followed, setFollowed] = useState({ named, isOwnPage, urlSegment })
  if (followed.named !== named) {
    setFollowed({ named, isOwnPage, urlSegment })
    // If the user comes back by a URL without a segment, the last one is kept.
    if (isOwnPage && (isExplicit || (followed.isOwnPage && followed.urlSegment !== urlSegment))) setSegment(urlSegment)
  }

  const nameSegmentInAddress = useEffectEvent(() => {
    if (!isExplicit && segment !== urlSegment) setSegmentUrl(hrefFor(segment))
  })
  const follow = useEffectEvent((href: string) => {
    const address = new URL(href, window.location.href)
    if (isSameRoute(address.pathname, path)) setSegment(resolve(address.searchParams))
  })
  useEffect(() => {
    if (!isOwnPage) return
    nameSegmentInAddress()
    return subscribeSegmentChange((href) => follow(href))
  }, [isOwnPage])

  useEffect(() => {
    if (persistKey) keyValueStore.write(storeKey(persistKey), segment)
  }, [persistKey, segment])

  const switchTo = (next: Segment) => {
    setSegment(next)
    setSegmentUrl(hrefFor(next))
  }
  const returnToStart = useEffectEvent((tapped: string) => {
    if (isOwnPage && isSameRoute(tapped, path)) switchTo(defaultSegment)
  })
  useEffect(() => onTabRetap((tapped) => returnToStart(tapped)), [])

  return { segment, switchTo, isOwnPage }
}
