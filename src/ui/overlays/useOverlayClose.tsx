import { Dialog } from 'radix-ui'
import { createContext, useContext, useEffect, useEffectEvent, useRef, useState, type ComponentProps } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'

type Guards = Pick<
  ComponentProps<typeof Dialog.Content>,
  'onOpenAutoFocus' | 'onCloseAutoFocus' | 'onPointerDownOutside'
>

/** False within an overlay beside which the page goes on being used. */
export const ModalOverlay = createContext(true)

/**
 * What every overlay on the dialog primitive shares. `close` takes the user's own road, so whoever opened the
 * overlay is told; the back action takes it too. `guards` and `closer` belong to the overlay's content.
 * `closer` stands first in it: an overlay further in that opens together with this one has to be the newer of the two.
 */
export function useOverlayClose({ onOpenAutoFocus, onCloseAutoFocus, onPointerDownOutside }: Guards = {}) {
  const isModal = useContext(ModalOverlay)
  const button = useRef<HTMLButtonElement>(null)
  const opener = useRef<HTMLElement>(null)
  const noteOpener = (element: HTMLElement | null) => {
    opener.current = element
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
      if (isFocusElsewhere || !opener.current?.isConnected) return
      event.preventDefault()
      opener.current.focus({ preventScroll: true })
    },
    // A notice above the overlay is answered without closing it.
    onPointerDownOutside(event) {
      onPointerDownOutside?.(event)
      if ((event.target as Element).closest('[data-sonner-toast]')) event.preventDefault()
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
  const [opener] = useState(focusedElement)
  useEffect(() => noteOpener(opener), [noteOpener, opener])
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
