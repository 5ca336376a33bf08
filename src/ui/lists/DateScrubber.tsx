import { ChevronsUpDown } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { usePageActivity } from '@/core/activity/PageActivity'
import { cn } from '../cn'
import { getPortalRoot } from '../overlays/portalRoot'
import { groupAt, ratioOf, THUMB, thumbTop, travelOf } from './scrubberTrack'
import { useScrubberBox } from './useScrubberBox'
import { watchUserScrolls } from './watchUserScrolls'

interface DateScrubberProps {
  /** The days of the list, in its order. */
  groups: readonly { label: string }[]
  scrollContainer: HTMLElement | null
  onScrollToRatio: (ratio: number, maxScroll: number) => void
}

/** A thumb at the right edge that leads through a long list by its days. It is there while the user scrolls. */
export function DateScrubber({ scrollContainer, ...props }: DateScrubberProps) {
  const { pageActive, segmentActive } = usePageActivity()
  if (!scrollContainer || props.groups.length < 2 || !pageActive || !segmentActive) return null
  return createPortal(<Track {...props} container={scrollContainer} />, getPortalRoot('date-scrubber'))
}

const HIDE_DELAY_MS = 1500

interface Drag {
  startY: number
  ratio: number
  maxScroll: number
  travel: number
}

function Track({
  groups,
  container,
  onScrollToRatio,
}: Omit<DateScrubberProps, 'scrollContainer'> & { container: HTMLElement }) {
  const box = useScrubberBox(container)
  const [ratio, setRatio] = useState(() => ratioOf(container))
  const [isVisible, setVisible] = useState(false)
  const [drag, setDrag] = useState<Drag>()
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined)

  const hide = () => {
    clearTimeout(hiding.current)
    setVisible(false)
  }
  const show = () => {
    clearTimeout(hiding.current)
    setVisible(true)
    hiding.current = setTimeout(() => setVisible(false), HIDE_DELAY_MS)
  }
  useEffect(() => () => clearTimeout(hiding.current), [])

  const onScroll = useEffectEvent((isByUser: boolean) => {
    if (drag || container.scrollHeight <= container.clientHeight) return
    setRatio(ratioOf(container))
    if (isByUser) show()
    else hide()
  })
  useEffect(
    () => watchUserScrolls(container, { onScroll: (isByUser) => onScroll(isByUser), onSwipe: () => setVisible(false) }),
    [container],
  )

  const end = () => {
    if (!drag) return
    setDrag(undefined)
    show()
  }
  const move = (y: number) => {
    if (!drag) return
    const next = Math.min(1, Math.max(0, drag.ratio + (y - drag.startY) / drag.travel))
    setRatio(next)
    onScrollToRatio(next, drag.maxScroll)
  }
  const size = drag ? THUMB.dragged : THUMB.idle
  const top = thumbTop(ratio, box.height, size.height)
  return (
    <div aria-hidden style={{ top: box.top, height: box.height }} className="pointer-events-none fixed right-4 z-float">
      {drag && (
        <span
          data-surface="overlay"
          style={{ top: top + size.height / 2 }}
          className="absolute right-12 -translate-y-1/2 rounded-control px-3.5 py-2 font-semibold whitespace-nowrap"
        >
          {groups[groupAt(ratio, groups.length)]?.label}
        </span>
      )}
      <span
        data-surface="overlay"
        data-testid="date-scrubber"
        style={{ top, ...size }}
        className={cn(
          'absolute right-0 grid touch-none place-items-center rounded-full text-primary transition-opacity duration-300',
          isVisible || drag ? 'pointer-events-auto cursor-grab' : 'opacity-0',
        )}
        onPointerDown={(event) => {
          event.preventDefault()
          // The pointer stays with the thumb, also outside of the window.
          event.currentTarget.setPointerCapture(event.pointerId)
          const start = ratioOf(container)
          const maxScroll = Math.max(0, container.scrollHeight - container.clientHeight)
          setRatio(start)
          setDrag({
            startY: event.clientY,
            ratio: start,
            maxScroll,
            travel: travelOf(box.height, THUMB.dragged.height),
          })
        }}
        onPointerMove={({ clientY }) => move(clientY)}
        onPointerUp={end}
        onPointerCancel={end}
        onLostPointerCapture={end}
      >
        <ChevronsUpDown size={16} />
      </span>
    </div>
  )
}
