import { Dialog } from 'radix-ui'
import { useEffect, useRef, useState, type ComponentProps } from 'react'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'

type Guards = Pick<ComponentProps<typeof Dialog.Content>, 'onCloseAutoFocus' | 'onPointerDownOutside'>

/**
 * What every overlay on the dialog primitive shares. `close` takes the user's own road, so whoever opened the
 * overlay is told; the back action takes it too. `guards` and `closer` belong to the overlay's content.
 * `closer` stands first in it: an overlay further in that opens together with this one has to be the newer of the two.
 */
export function useOverlayClose({ onCloseAutoFocus, onPointerDownOutside }: Guards = {}) {
  const button = useRef<HTMLButtonElement>(null)
  const opener = useRef<HTMLElement>(null)
  const noteOpener = (element: HTMLElement | null) => {
    opener.current = element
  }
  const close = () => button.current?.click()
  const guards: Guards = {
    // The primitive returns the keyboard to openers of its own only.
    onCloseAutoFocus(event) {
      onCloseAutoFocus?.(event)
      if (event.defaultPrevented || !opener.current?.isConnected) return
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
  return null
}

const focusedElement = () =>
  document.activeElement instanceof HTMLElement && document.activeElement !== document.body
    ? document.activeElement
    : null
