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
/**
 * The opener of each overlay: the element that had the focus before the overlay was opened. It gets the focus back when
 * the overlay closes.
 */
const openerOf = new WeakMap<Element, HTMLElement>()
const writtenIn = new WeakSet<EventTarget>()
/**
 * The opener of the overlay that has just closed. If a new overlay opens in its place, this is the opener of the new one
 * too.
 */
let lastOpener: HTMLElement | null = null

/**
 * Returns the opener if it is still in the page. If it was in a sheet that has been closed meanwhile, returns the
 * opener of that sheet.
 */
function remainingOpener(opener: HTMLElement | null | undefined): HTMLElement | undefined {
  if (!opener || opener.isConnected) return opener ?? undefined
  const overlay = opener.closest(OVERLAY)
  return overlay ? remainingOpener(openerOf.get(overlay)) : undefined
}

/** False inside an overlay that leaves the page usable. */
export const ModalOverlay = createContext(true)

/**
 * The common behaviour of all overlays that are built on the Radix dialog. `close` and the back action close the
 * overlay by calling `onOpenChange`. `guards` are props for the overlay's content. `closer` must be the first child of
 * the content. Otherwise the back action could close this overlay before another one that is open inside it.
 */
export function useOverlayClose({ onOpenAutoFocus, onCloseAutoFocus, onPointerDownOutside }: Guards = {}) {
  const isModal = useContext(ModalOverlay)
  const button = useRef<HTMLButtonElement>(null)
  const opener = useRef<HTMLElement>(null)
  /** When the user first pressed outside of the overlay. Reset when the user presses or types inside it again. */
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
    // Radix returns the focus only to its own trigger component, so all other openers get it here.
    onCloseAutoFocus(event) {
      onCloseAutoFocus?.(event)
      if (event.defaultPrevented) return
      // Beside an overlay that isn't modal, the user can type in the page. The focus must then stay there.
      const isFocusElsewhere = !isModal && document.activeElement !== document.body
      if (isFocusElsewhere) event.preventDefault()
      const place = remainingOpener(opener.current)
      // The overlay that has replaced this one already has the focus, and keeps it.
      const next = document.activeElement?.closest(OVERLAY)
      if (isModal && next && !next.contains(place ?? null)) event.preventDefault()
      if (isFocusElsewhere || event.defaultPrevented || !place) return
      event.preventDefault()
      place.focus({ preventScroll: true })
    },
    // While the overlay fades out, it ignores clicks: the second one of a double click, or a key held down, would run
    // the action again.
    onClickCapture(event) {
      const { currentTarget, target } = event
      // React also passes on clicks from an overlay that was opened inside this one. Those clicks must still work.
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
      // A press on a toast above the overlay doesn't close it.
      if ((event.target as Element).closest('[data-sonner-toast]')) return event.preventDefault()
      // A right click only opens the browser's context menu. It must not close the overlay.
      if (event.detail.originalEvent.button) return event.preventDefault()
      // A press that has just closed a menu above the overlay doesn't close the overlay too.
      if (hasClosedMenu(event.detail.originalEvent.timeStamp)) return event.preventDefault()
      const fields = button.current?.closest(OVERLAY)?.querySelectorAll<HTMLInputElement>(TEXT) ?? []
      const written = [...fields].filter((field) => writtenIn.has(field) && field.value !== '')
      // A press while the form is being saved doesn't count: if saving fails, the user needs the text again.
      if (written.some((field) => field.matches(BEING_SAVED))) return event.preventDefault()
      // If there is typed text, the first press only hides the soft keyboard. The next one closes the overlay.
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
  // An effect would be too late to find the opener: a field with `autoFocus` already has the focus then.
  const [opener] = useState(() => focusedElement() ?? lastOpener)
  useEffect(() => noteOpener(opener), [noteOpener, opener])
  useLayoutEffect(
    () => () => {
      lastOpener = opener
      setTimeout(() => {
        lastOpener = null
      })
    },
    [opener],
  )
  useBackInterceptor(() => {
    close()
    return true
  })
  // The main pages stay mounted when the user leaves them, but their overlays must not cover the next page.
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
