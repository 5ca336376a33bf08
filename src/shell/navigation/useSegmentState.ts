import { useEffect, useEffectEvent, useState } from 'react'
import { isSameRoute } from '@/core/pages/routePath'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { onTabRetap, setSegmentUrl, subscribeSegmentChange, useSegmentLocation } from './segmentUrl'

interface SegmentStateOptions<Segment extends string> {
  path: string
  /** The segment that a query names; each page has its own way with a query that names none. */
  resolve: (query: URLSearchParams) => Segment
  hrefFor: (segment: Segment) => string
  /** Where a second tap on the page's tab leads. */
  defaultSegment: Segment
  /** Under this name the device remembers the segment last used. */
  persistKey?: string
  isSegment?: (value: string) => boolean
  hasUrlSegment?: (query: URLSearchParams) => boolean
}

const storeKey = (persistKey: string) => `velmorine:segment:${persistKey}`

/** Which segment of a page is shown. The address and the device's memory follow it, and it follows the address. */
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
  // Not the whole query: what else stands in it, such as the pane's entry, says nothing of the segment.
  const named = `${isOwnPage} ${isExplicit} ${urlSegment}`
  const [followed, setFollowed] = useState({ named, isOwnPage, urlSegment })
  if (followed.named !== named) {
    setFollowed({ named, isOwnPage, urlSegment })
    // Coming back through the bare address keeps what was open.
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
