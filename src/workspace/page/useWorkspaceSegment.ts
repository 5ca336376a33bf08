import { useEffect, useEffectEvent, useState } from 'react'
import { setSegmentUrl, useSegmentLocation } from '@/shell/navigation/segmentUrl'

interface Followed {
  isHere: boolean
  seg: string
  preview: string
}

/** The rest of the query stays, such as the version that is previewed. */
function nameSegment(id: string): void {
  const query = new URLSearchParams(window.location.search)
  query.set('seg', id)
  setSegmentUrl(`/custom?${query.toString()}`)
}

/** Which page of the workspace is on view, and which version is asked for. The address and they follow each other. */
export function useWorkspaceSegment() {
  const { pathname, search } = useSegmentLocation()
  const query = new URLSearchParams(search)
  const isHere = pathname === '/custom'
  const named: Followed = { isHere, seg: query.get('seg') ?? '', preview: query.get('preview') ?? '' }
  const [followed, setFollowed] = useState(named)
  const [segment, setSegment] = useState(named.seg)
  /** Coming back by the tab, whose address names no page, keeps what was open. */
  const isBack = isHere && !followed.isHere && !named.seg && !named.preview && !!segment
  if (isHere ? followed.seg !== named.seg || followed.preview !== named.preview || !followed.isHere : followed.isHere) {
    // Elsewhere the query belongs to other pages.
    setFollowed(isHere ? named : { ...followed, isHere })
    if (isHere && !isBack) setSegment(named.seg)
  }

  const nameInAddress = useEffectEvent(() => {
    if (segment && !new URLSearchParams(window.location.search).has('seg')) nameSegment(segment)
  })
  useEffect(() => {
    if (isHere) nameInAddress()
  }, [isHere])

  return {
    segment,
    previewId: followed.preview,
    setSegment: (id: string) => {
      setSegment(id)
      nameSegment(id)
    },
    /** Back to the first page, without a word to the address. */
    resetSegment: () => setSegment(''),
  }
}
