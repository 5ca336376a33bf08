import { focusedField } from '@/ui/layout/focusedField'

/**
 * A script in an iframe can take the keyboard focus at any time: no sandbox option forbids `focus()`, and a hidden or
 * inert iframe can call it too. While the user types elsewhere, only a press or the Tab key may move the focus into a
 * foreign page.
 */

/** Where passwords, PINs and codes are typed. */
const SECRET = '[data-secret], input[type=password], input[autocomplete=one-time-code]'

export const isInSecret = (element: Element | null): boolean => !!element?.closest(SECRET)

const ANSWER_MS = 200

/**
 * Runs in the document around a foreign page. It tells its parent, and nobody else, whether the user has just pressed
 * something in the page.
 */
export const PRESS_REPORTER = `<script>addEventListener('message', function (event) {
  if (event.source !== parent || !event.ports[0]) return
  var activation = navigator.userActivation
  event.ports[0].postMessage(activation ? activation.isActive : null)
})</script>`

/**
 * Whether the user has just pressed something in the page: null if the browser can't tell, undefined without an answer.
 */
function askForPress(frame: HTMLIFrameElement): Promise<boolean | null | undefined> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }: MessageEvent<boolean | null>) => resolve(data)
    frame.contentWindow?.postMessage(null, '*', [port2])
    setTimeout(() => resolve(undefined), ANSWER_MS)
  })
}

/**
 * Watches one frame. If it takes the focus without a press, `onTheft` has to remove it, and the focus returns to the
 * field in which the user was typing.
 */
export function guardFocus(frame: HTMLIFrameElement, onTheft: () => void): () => void {
  let field: HTMLElement | null = null
  let isTabbing = false
  /**
   * Whether the pointer is over the page. If not, the user hasn't pressed anything there, even if `askForPress` says so:
   * its result is also true after a key press.
   */
  let isPointedAt = false

  /**
   * While the user types elsewhere, the frame lets pointer events through. Otherwise only the page inside would get
   * them, and the app would not notice that the pointer is over the frame.
   */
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
    // A busy page doesn't answer in time. The user may really have pressed something in it, so the frame isn't removed.
    // Only the focus goes back to the field, and the user can press again.
    if (isPressed === undefined) setPointedAt(false)
    else onTheft()
    written.focus({ preventScroll: true })
  }
  const handleBlur = () => void judge()
  /** Called after `focusout`, because a press outside of all fields causes no `focusin` event. */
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
