/** So close in time and place, two taps are one that came out double. */
const WITHIN_MS = 300
const WITHIN_PX = 24
/** Whoever goes on for longer at buttons that look the same clears a list. */
const CLEARING_MS = 500
/** The shade lies around an open sheet. `data-in-place` has what a button opens where it lies itself. */
const LAYERS = '[role=dialog], [role=alertdialog], [role=menu], [role=listbox], [data-in-place], .fixed.bg-scrim'
/** Notices are closed one quickly after the other, and a wheel is turned on by pressing the same place again. */
const IN_TURN = '[data-sonner-toast], [role=option]'

interface Tap {
  /** None on the page itself. */
  layer: Element | null
  address: string
  control: Element | null
  /** Pages have their Back in the same place, and two quick presses on it are two. */
  look?: string
  x: number
  y: number
  at: number
  /** When the last one was made that counted. */
  since: number
}

/**
 * The second half of a double tap is meant for what the first one has pressed. Where that has opened or closed a sheet,
 * led to another page, or made way for the next row, it would press what lies there now.
 */
export function refuseDoubleTaps(): void {
  let last: Tap | undefined
  let isTouch = false
  let downAt = 0
  const take = (event: MouseEvent): void => {
    const target = event.target as Element
    const control = target.closest('a, button')
    let tap: Tap = {
      layer: target.closest(LAYERS),
      address: location.href,
      control,
      look: control?.innerHTML,
      x: event.clientX,
      y: event.clientY,
      at: downAt,
      since: downAt,
    }
    // A mouse counts its clicks by itself, so two quick ones stay two.
    if (last && isSecondHalf(last, tap) && (isTouch || event.detail !== 1)) {
      event.preventDefault()
      event.stopPropagation()
      // A third one is meant for the same.
      tap = { ...last, at: downAt }
    }
    if (event.type === 'click') last = tap
  }
  document.addEventListener(
    'pointerdown',
    (event) => {
      isTouch = event.pointerType === 'touch'
      downAt = event.timeStamp
      // After such a press the sheet closes, whatever becomes of the click.
      if ((event.target as Element).matches('.bg-scrim')) take(event)
    },
    true,
  )
  // It would take the focus from the field of a new sheet.
  document.addEventListener('mousedown', take, true)
  // Keys, and the app itself, press without a place.
  document.addEventListener('click', (event) => event.detail && take(event), true)
}

const isSecondHalf = (first: Tap, tap: Tap): boolean =>
  tap.at - first.at < WITHIN_MS &&
  Math.hypot(tap.x - first.x, tap.y - first.y) < WITHIN_PX &&
  (tap.layer !== first.layer ||
    (tap.control !== first.control &&
      (tap.address === first.address
        ? hasMadeWay(first) && !tap.control?.closest(IN_TURN) && !isClearing(first, tap)
        : tap.look !== first.look)))

const isClearing = (first: Tap, tap: Tap): boolean => tap.look === first.look && tap.at - first.since >= CLEARING_MS

/** As a button that went with its row: another one lies where it was. */
const hasMadeWay = ({ control, x, y }: Tap): boolean => !!control && !control.contains(document.elementFromPoint(x, y))
