import { useEffect, useEffectEvent, useState } from 'react'
import { setSegmentUrl, useSegmentLocation } from '@/shell/navigation/segmentUrl'

interface Followed {
  isHere: boolean
  seg: string
  preview: string
}

/** Writes the page's id into the address and keeps the other query parameters, for example `preview`. */
function writeSegmentToUrl(id: string): void {
  const query = new URLSearchParams(window.location.search)
  query.set('seg', id)
  setSegmentUrl(`/custom?${query.toString()}`)
}

/** The open page of the workspace, and the version that is being previewed. Both are in the address. */
export function useWorkspaceSegment() {
  const { pathname, search } = useSegmentLocation()
  const query = new URLSearchParams(search)
  const isHere = pathname === '/custom'
  const named: Followed = { isHere, seg: query.get('seg') ?? '', preview: query.get('preview') ?? '' }
  const [followed, setFollowed] = useState(named)
  const [segment, setSegment] = useState(named.seg)
  /** Whether the user came back through the tab bar. Its link has no `seg`, so the page that was open stays open. */
  const isBack = isHere && !followed.isHere && !named.seg && !named.preview && !!segment
  if (isHere ? followed.seg !== named.seg || followed.preview !== named.preview || !followed.isHere : followed.isHere) {
    // On other routes these query parameters mean something else, so they are ignored there.
    setFollowed(isHere ? named : { ...followed, isHere })
    if (isHere && !isBack) setSegment(named.seg)
  }

  const nameInAddress = useEffectEvent(() => {
    if (segment && !new URLSearchParams(window.location.search).has('seg')) writeSegmentToUrl(segment)
  })
  useEffect(() => {
    if (isHere) nameInAddress()
  }, [isHere])

  return {
    segment,
    previewId: followed.preview,
    setSegment: (id: string) => {
      setSegment(id)
      writeSegmentToUrl(id)
    },
    /** Goes back to the first page without changing the address. */
    resetSegment: () => setSegment(''),
  }
}
