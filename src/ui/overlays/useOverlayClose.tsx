import { Dialog } from 'radix-ui'
import {
  createContext,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
} from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { hasClosedMenu } from '../menus/useMenuState'

type Guards = Pick<
  ComponentProps<typeof Dialog.Content>,
  | 'onOpenAutoFocus'
  | 'onCloseAutoFocus'
  | 'onPointerDownOutside'
  | 'onClickCapture'
  | 'onInputCapture'
  | 'onPointerDownCapture'
  | 'onKeyDownCapture'
>

const OVERLAY = '[role=dialog], [role=alertdialog]'
const TEXT = '[data-slot=textarea], [data-slot=input]:not([enterkeyhint=search])'
const BEING_SAVED = '[inert] *, :disabled'
const DOUBLE_PRESS_MS = 400
const openerOf = new WeakMap<Element, HTMLElement>()
const writtenIn = new WeakSet<EventTarget>()
/** What had opened the overlay that closes at this moment: the next one may be drawn after the focus went with it. */
let justLeft: HTMLElement | null = null

/** The opener, or what opened the sheet in which it stood, where that one has made room for this one. */
function standing(opener: HTMLElement | null | undefined): HTMLElement | undefined {
  if (!opener || opener.isConnected) return opener ?? undefined
  const overlay = opener.closest(OVERLAY)
  return overlay ? standing(openerOf.get(overlay)) : undefined
}

/** False within an overlay beside which the page goes on being used. */
export const ModalOverlay = createContext(true)

/**
 * What every overlay on the dialog primitive shares. `close` closes as the user does, so that `onOpenChange` is called;
 * the back action does the same. `guards` and `closer` belong to the overlay's content.
 * `closer` stands first in it: an overlay further in that opens together with this one has to be the newer of the two.
 */
export function useOverlayClose({ onOpenAutoFocus, onCloseAutoFocus, onPointerDownOutside }: Guards = {}) {
  const isModal = useContext(ModalOverlay)
  const button = useRef<HTMLButtonElement>(null)
  const opener = useRef<HTMLElement>(null)
  /** When a press beside the overlay has put the keyboard away, until the user goes on within it. */
  const leftAt = useRef<number>(undefined)
  const noteOpener = (element: HTMLElement | null) => {
    opener.current = element
    const overlay = button.current?.closest(OVERLAY)
    if (overlay && element) openerOf.set(overlay, element)
  }
  const goOn = () => {
    leftAt.current = undefined
  }
  const close = () => button.current?.click()
  const guards: Guards = {
    onOpenAutoFocus(event) {
      if (isModal) onOpenAutoFocus?.(event)
      else event.preventDefault()
    },
    // The primitive returns the keyboard to openers of its own only.
    onCloseAutoFocus(event) {
      onCloseAutoFocus?.(event)
      if (event.defaultPrevented) return
      // The user works on in the page: only what was focused inside the overlay has lost its place.
      const isFocusElsewhere = !isModal && document.activeElement !== document.body
      if (isFocusElsewhere) event.preventDefault()
      const place = standing(opener.current)
      // The overlay that took this one's place has the keyboard already.
      const next = document.activeElement?.closest(OVERLAY)
      if (isModal && next && !next.contains(place ?? null)) event.preventDefault()
      if (isFocusElsewhere || event.defaultPrevented || !place) return
      event.preventDefault()
      place.focus({ preventScroll: true })
    },
    // The second press of a double click, or a key held down, reaches the overlay while it fades: it was answered already.
    onClickCapture(event) {
      const { currentTarget, target } = event
      // Presses in an overlay that was opened from this one arrive here too.
      if (currentTarget.dataset.state !== 'closed' || !currentTarget.contains(target as Element)) return
      event.preventDefault()
      event.stopPropagation()
    },
    onPointerDownCapture: goOn,
    onKeyDownCapture: goOn,
    onInputCapture({ target }) {
      writtenIn.add(target)
      goOn()
    },
    onPointerDownOutside(event) {
      onPointerDownOutside?.(event)
      // A notice above the overlay is answered without closing it.
      if ((event.target as Element).closest('[data-sonner-toast]')) return event.preventDefault()
      // The other buttons close nothing: the click that puts the browser's own menu away would be the second press.
      if (event.detail.originalEvent.button) return event.preventDefault()
      // A click beside both puts only the menu away that was open above the overlay.
      if (hasClosedMenu(event.detail.originalEvent.timeStamp)) return event.preventDefault()
      const fields = button.current?.closest(OVERLAY)?.querySelectorAll<HTMLInputElement>(TEXT) ?? []
      const written = [...fields].filter((field) => writtenIn.has(field) && field.value !== '')
      // A press while the form is being saved is not the first of two: a refused form needs its text again.
      if (written.some((field) => field.matches(BEING_SAVED))) return event.preventDefault()
      // The press that puts the keyboard away would throw away what was written. Only the next one closes.
      leftAt.current ??= performance.now()
      const isNext = performance.now() - leftAt.current > DOUBLE_PRESS_MS
      if (written.length && !isNext) event.preventDefault()
    },
  }
  const closer = (
    <>
      <WhileOpen close={close} noteOpener={noteOpener} />
      <Dialog.Close ref={button} hidden tabIndex={-1} />
    </>
  )
  return { close, guards, closer }
}

interface WhileOpenProps {
  close: () => void
  noteOpener: (element: HTMLElement | null) => void
}

function WhileOpen({ close, noteOpener }: WhileOpenProps) {
  // Noted while drawing: a field with `autoFocus` takes the focus before any effect runs.
  const [opener] = useState(() => focusedElement() ?? justLeft)
  useEffect(() => noteOpener(opener), [noteOpener, opener])
  useLayoutEffect(
    () => () => {
      justLeft = opener
      setTimeout(() => {
        justLeft = null
      })
    },
    [opener],
  )
  useBackInterceptor(() => {
    close()
    return true
  })
  // The main pages stay when the user leaves them, but nothing of theirs may lie over the next one.
  const { pageActive, segmentActive } = usePageActivity()
  const isPlaceShown = pageActive && segmentActive
  const closeWithPlace = useEffectEvent(close)
  useEffect(() => {
    if (!isPlaceShown) closeWithPlace()
  }, [isPlaceShown])
  return null
}

const focusedElement = () =>
  document.activeElement instanceof HTMLElement && document.activeElement !== document.body
    ? document.activeElement
    : null
