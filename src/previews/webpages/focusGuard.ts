import { focusedField } from '@/ui/layout/focusedField'

/**
 * A script in a frame can take the keyboard at any time: no sandbox forbids `focus()`, and neither a hidden nor an inert
 * frame is kept from it. Only a press or the Tab key may lead into a foreign page while the user writes elsewhere.
 */

/** Where passwords, PINs and codes are typed. */
const SECRET = '[data-secret], input[type=password], input[autocomplete=one-time-code]'

export const isInSecret = (element: Element | null): boolean => !!element?.closest(SECRET)

const ANSWER_MS = 200

/** The cage around a foreign page tells whether the user has just pressed something in it. Only its parent is answered. */
export const PRESS_REPORTER = `<script>addEventListener('message', function (event) {
  if (event.source !== parent || !event.ports[0]) return
  var activation = navigator.userActivation
  event.ports[0].postMessage(activation ? activation.isActive : null)
})</script>`

/** Null where the browser can't tell, and undefined when nothing is heard. */
function askForPress(frame: HTMLIFrameElement): Promise<boolean | null | undefined> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }: MessageEvent<boolean | null>) => resolve(data)
    frame.contentWindow?.postMessage(null, '*', [port2])
    setTimeout(() => resolve(undefined), ANSWER_MS)
  })
}

/** Watches over one frame. `onTheft` takes the page away; the focus is back where the user writes after it. */
export function guardFocus(frame: HTMLIFrameElement, onTheft: () => void): () => void {
  let field: HTMLElement | null = null
  let isTabbing = false
  /** To the browser a stolen key looks like a press; but a real press has a pointer over the page. */
  let isPointedAt = false

  /** The pointer's movements are seen here as long as they go through the frame. */
  const setPointedAt = (isPointed: boolean) => {
    isPointedAt = isPointed
    frame.style.pointerEvents = isPointed || !field ? '' : 'none'
  }
  const followFocus = () => {
    if (document.activeElement === frame) return
    isTabbing = false
    field = focusedField()
    setPointedAt(false)
  }
  const followKey = ({ key }: KeyboardEvent) => {
    isTabbing = key === 'Tab'
    setPointedAt(false)
  }
  const followPointer = ({ target }: Event) => {
    if (field && !isPointedAt && target === frame.parentElement) setPointedAt(true)
  }
  const judge = async () => {
    const written = field
    if (document.activeElement !== frame || !written || isTabbing) return
    const isPressed = isPointedAt && (await askForPress(frame))
    if (isPressed || isPressed === null || document.activeElement !== frame) return
    // A busy page may have been pressed all the same. It has to be pointed at anew.
    if (isPressed === undefined) setPointedAt(false)
    else onTheft()
    written.focus({ preventScroll: true })
  }
  const handleBlur = () => void judge()
  /** A press beside every field leaves none. */
  const followLoss = () => void setTimeout(followFocus)
  const listening = new AbortController()
  const inTime = { capture: true, passive: true, signal: listening.signal }
  document.addEventListener('focusin', followFocus, inTime)
  document.addEventListener('focusout', followLoss, inTime)
  document.addEventListener('keydown', followKey, inTime)
  for (const event of ['pointermove', 'pointerdown', 'wheel']) document.addEventListener(event, followPointer, inTime)
  window.addEventListener('blur', handleBlur, { signal: listening.signal })
  followFocus()
  return () => listening.abort()
}
