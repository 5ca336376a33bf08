import { focusedField } from '@/ui/layout/focusedField'

/**
 * A script in a frame can take the keyboard at any time: no sandbox forbids `focus()`, and neither a hidden nor an inert
 * frame is kept from it. Only a press or the Tab key may lead into a foreign page while the user writes elsewhere.
 */

/** Where passwords, PINs and codes are typed. */
const SECRET = '[data-secret], input[type=password], input[autocomplete=one-time-code]'

export const isInSecret = (element: Element | null): boolean => !!element?.closest(SECRET)

/** For so long browsers remember a press. */
const PRESS_MS = 5_000
const ANSWER_MS = 50
/** A second press can't follow so quickly after the focus was given back. */
const AGAIN_MS = 300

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
export function guardFocus(frameOf: () => HTMLIFrameElement | null, onTheft: () => void): () => void {
  let field: HTMLElement | null = null
  let isTabbing = false
  /** Until then the browser may remember a press from before the user went on writing. */
  let oldPressUntil = 0
  let returnedAt = 0
  let hasComeSinceKey = false

  const followFocus = () => {
    if (document.activeElement === frameOf()) return
    isTabbing = false
    const next = focusedField()
    if (next === field) return
    field = next
    const frame = frameOf()
    if (field && frame)
      void askForPress(frame).then((isPressed) => {
        oldPressUntil = isPressed ? Date.now() + PRESS_MS : 0
      })
  }
  const followKey = ({ key }: KeyboardEvent) => {
    isTabbing = key === 'Tab'
    hasComeSinceKey = false
  }
  const followPointer = ({ target }: PointerEvent) => {
    hasComeSinceKey = target === frameOf()
  }
  const judge = async () => {
    const frame = frameOf()
    const written = field
    if (!frame || document.activeElement !== frame || !written || isTabbing) return
    const isPressed = await askForPress(frame)
    // Browsers that remember no press at least know where the pointer is.
    const isNewPress = isPressed && (hasComeSinceKey || Date.now() > oldPressUntil)
    const isLed = isPressed === null ? frame.matches(':hover') : isNewPress
    if (isLed || document.activeElement !== frame) return
    const isDoubtful = isPressed !== false && Date.now() - returnedAt > AGAIN_MS
    returnedAt = Date.now()
    if (!isDoubtful) onTheft()
    written.focus({ preventScroll: true })
  }
  const handleBlur = () => void judge()
  /** A press beside every field leaves none. */
  const followLoss = () => void setTimeout(followFocus)
  document.addEventListener('focusin', followFocus)
  document.addEventListener('focusout', followLoss)
  document.addEventListener('keydown', followKey, true)
  document.addEventListener('pointerover', followPointer)
  window.addEventListener('blur', handleBlur)
  followFocus()
  return () => {
    document.removeEventListener('focusin', followFocus)
    document.removeEventListener('focusout', followLoss)
    document.removeEventListener('keydown', followKey, true)
    document.removeEventListener('pointerover', followPointer)
    window.removeEventListener('blur', handleBlur)
  }
}
