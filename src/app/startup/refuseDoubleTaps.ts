/** Two taps as close as this in time and place count as an accidental double tap. */
const WITHIN_MS = 300
const WITHIN_PX = 24
/**
 * A user who deletes several rows of a list taps quickly at the same place, on buttons that look the same. When this
 * time has passed since the last deletion, the next tap is accepted again.
 */
const CLEARING_MS = 500
/**
 * Elements that open or close under the finger: sheets and menus, the background of a sheet (`.bg-scrim`), and whatever
 * replaces a pressed button (`data-in-place`). If two quick taps hit different ones, the second tap is ignored.
 */
const LAYERS = '[role=dialog], [role=alertdialog], [role=menu], [role=listbox], [data-in-place], .fixed.bg-scrim'
/**
 * Notices are often closed quickly one after the other, and a picker wheel is turned by repeated taps at the same
 * place, so quick taps on these elements are accepted.
 */
const IN_TURN = '[data-sonner-toast], [role=option]'

interface Tap {
  /** The element of `LAYERS` that contains the tap. Null if the user tapped the page itself. */
  layer: Element | null
  address: string
  control: Element | null
  /**
   * The HTML of the control. If the next page has the same control at the same place, such as the Back button, all
   * quick taps on it are accepted.
   */
  look?: string
  x: number
  y: number
  at: number
  /** When the user made the last tap that wasn't ignored. */
  since: number
}

/**
 * Ignores the second tap of an accidental double tap if the first one has opened or closed a sheet, changed the page or
 * removed a row. Otherwise the second tap would press what is at this place now.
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
    // For a mouse, the browser decides what a double click is. The `detail` of its second click is 2.
    if (last && isSecondHalf(last, tap) && (isTouch || event.detail !== 1)) {
      event.preventDefault()
      event.stopPropagation()
      // Keeps the first tap for the next comparison. Otherwise a quick third tap would be accepted.
      tap = { ...last, at: downAt }
    }
    if (event.type === 'click') last = tap
  }
  document.addEventListener(
    'pointerdown',
    (event) => {
      isTouch = event.pointerType === 'touch'
      downAt = event.timeStamp
      // A press on the background of a sheet can close the sheet before the `click` event. Without this line, a double
      // tap on a button that opens a sheet would close it again.
      if ((event.target as Element).matches('.bg-scrim')) take(event)
    },
    true,
  )
  // Ignores `mousedown`, too. Otherwise the ignored tap would take the focus from a field in the sheet that has just
  // opened.
  document.addEventListener('mousedown', take, true)
  // Clicks made by the keyboard or by code have detail 0 and no position: they are never double taps.
  document.addEventListener('click', (event) => event.detail && take(event), true)
}

const isSecondHalf = (first: Tap, tap: Tap): boolean =>
  tap.at - first.at < WITHIN_MS &&
  Math.hypot(tap.x - first.x, tap.y - first.y) < WITHIN_PX &&
  (tap.layer !== first.layer ||
    (tap.control !== first.control &&
      (tap.address === first.address
        ? hasDisappeared(first) && !tap.control?.closest(IN_TURN) && !isClearing(first, tap)
        : tap.look !== first.look)))

const isClearing = (first: Tap, tap: Tap): boolean => tap.look === first.look && tap.at - first.since >= CLEARING_MS

/** Whether the control has gone from its place, for example with its row, so that something else is there now. */
const hasDisappeared = ({ control, x, y }: Tap): boolean =>
  !!control && !control.contains(document.elementFromPoint(x, y))
