import { useEffect } from 'react'
import { useNavLayoutStore, visibleSegments, type SecondaryNavBlockId } from './navLayout'
import { useSegmentState } from './useSegmentState'

interface VisibleSegmentOptions<Segment extends string> {
  block: SecondaryNavBlockId
  path: string
  defaultSegment: Segment
  isSegment: (value: unknown) => value is Segment
  hrefFor: (segment: Segment) => string
  /** Which segment an address names; else the one in `seg`. */
  resolve?: (query: URLSearchParams) => Segment
  /** Whether an address names a segment at all; else one with `seg` does. */
  hasUrlSegment?: (query: URLSearchParams) => boolean
  /** Under this name the device remembers the segment last used; else under the block's. */
  persistKey?: string
}

/** The segments of a main page that the user has not hidden, in the user's order, and the one on view. */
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
  // The user may have hidden the segment that an address or the last visit names.
  const segment = segments.includes(state.segment) ? state.segment : first
  const isHidden = segment !== state.segment
  useEffect(() => {
    if (isHidden && isOwnPage) switchTo(segment)
  })
  return { segments, segment, switchTo }
}
