import { useEffect } from 'react'
import { useNavLayoutStore, visibleSegments, type SecondaryNavBlockId } from './navLayout'
import { useSegmentState } from './useSegmentState'

interface VisibleSegmentOptions<Segment extends string> {
  block: SecondaryNavBlockId
  path: string
  defaultSegment: Segment
  isSegment: (value: unknown) => value is Segment
  hrefFor: (segment: Segment) => string
  /** Returns the segment for a query string. Default: the parameter `seg`. */
  resolve?: (query: URLSearchParams) => Segment
  /** Whether a query string names a segment. Default: whether it has the parameter `seg`. */
  hasUrlSegment?: (query: URLSearchParams) => boolean
  /** The name under which the device remembers the last segment. Default: `block`. */
  persistKey?: string
}

/** The visible segments of a main page, in the user's order, and the current one. */
export function useVisibleSegment<Segment extends string>(options: VisibleSegmentOptions<Segment>) {
  const { block, path, defaultSegment, isSegment, hrefFor, hasUrlSegment } = options
  const layout = useNavLayoutStore((store) => store.layout)
  const segments = visibleSegments(block, layout).filter(isSegment)
  const first = segments[0] ?? defaultSegment
  const { switchTo, isOwnPage, ...state } = useSegmentState<Segment>({
    path,
    hrefFor,
    isSegment,
    resolve:
      options.resolve ??
      ((query) => {
        const named = query.get('seg')
        return isSegment(named) ? named : defaultSegment
      }),
    hasUrlSegment,
    defaultSegment: first,
    persistKey: options.persistKey ?? block,
  })
  // The URL or the last visit may name a segment that the user has hidden. The first visible one is shown instead.
  const segment = segments.includes(state.segment) ? state.segment : first
  const isHidden = segment !== state.segment
  useEffect(() => {
    if (isHidden && isOwnPage) switchTo(segment)
  })
  return { segments, segment, switchTo }
}
