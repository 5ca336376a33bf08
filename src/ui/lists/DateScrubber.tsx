import { ChevronsUpDown } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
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
}

/**
 * A draggable thumb at the right edge that scrolls quickly through a long list and shows the day. Visible while the
 * user scrolls.
 */
export function DateScrubber({ scrollContainer, groups }: DateScrubberProps) {
  const { pageActive, segmentActive } = usePageActivity()
  if (!scrollContainer || groups.length < 2 || !pageActive || !segmentActive) return null
  return createPortal(<Track groups={groups} container={scrollContainer} />, getPortalRoot('date-scrubber'))
}

const HIDE_DELAY_MS = 1500

interface Drag {
  startY: number
  startRatio: number
  ratio: number
  maxScroll: number
  travel: number
}

function Track({ groups, container }: Pick<DateScrubberProps, 'groups'> & { container: HTMLElement }) {
  const box = useScrubberBox(container)
  const thumb = useRef<HTMLSpanElement>(null)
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

  const size = drag ? THUMB.dragged : THUMB.idle
  const topAt = (ratio: number) => thumbTop(ratio, box.height, size.height)
  /** Moves the thumb without a React render, which would make the list stutter at every scroll event. */
  const follow = () => {
    thumb.current!.style.transform = `translateY(${topAt(drag?.ratio ?? ratioOf(container))}px)`
  }
  useLayoutEffect(follow)
  // The thumb moves in an animation frame: other scroll listeners measure the list, and a style change between two
  // measurements would force another layout.
  const following = useRef(0)
  useEffect(() => () => cancelAnimationFrame(following.current), [])

  const onScroll = useEffectEvent((isByUser: boolean) => {
    if (drag || container.scrollHeight <= container.clientHeight) return
    cancelAnimationFrame(following.current)
    following.current = requestAnimationFrame(follow)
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
    const ratio = Math.min(1, Math.max(0, drag.startRatio + (y - drag.startY) / drag.travel))
    setDrag({ ...drag, ratio })
    container.scrollTo({ top: ratio * drag.maxScroll, behavior: 'instant' })
  }
  return (
    <div aria-hidden style={{ top: box.top, height: box.height }} className="pointer-events-none fixed right-4 z-float">
      {drag && (
        <span
          data-surface="overlay"
          style={{ top: topAt(drag.ratio) + size.height / 2 }}
          className="absolute right-12 -translate-y-1/2 rounded-control px-3.5 py-2 font-semibold whitespace-nowrap"
        >
          {groups[groupAt(drag.ratio, groups.length)]?.label}
        </span>
      )}
      <span
        ref={thumb}
        data-surface="overlay"
        data-testid="date-scrubber"
        style={size}
        className={cn(
          'absolute top-0 right-0 grid touch-none place-items-center rounded-full text-primary transition-opacity duration-300',
          isVisible || drag ? 'pointer-events-auto cursor-grab' : 'opacity-0',
        )}
        onPointerDown={(event) => {
          event.preventDefault()
          // The thumb keeps receiving pointer events, even outside of the window.
          event.currentTarget.setPointerCapture(event.pointerId)
          const ratio = ratioOf(container)
          const maxScroll = Math.max(0, container.scrollHeight - container.clientHeight)
          const travel = travelOf(box.height, THUMB.dragged.height)
          setDrag({ startY: event.clientY, startRatio: ratio, ratio, maxScroll, travel })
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
