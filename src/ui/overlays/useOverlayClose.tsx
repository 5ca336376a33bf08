import { Dialog } from 'radix-ui'
import { useEffect, useRef, useState } from 'react'
import { useBackInterceptor } from '@/core/base/useBackInterceptor'

/**
 * What every overlay on the dialog primitive shares. `close` takes the user's own road, so whoever opened the
 * overlay is told; the back action takes it too. `returnFocus` brings the keyboard back to where it was: the
 * primitive knows only openers of its own. `closer` stands first in the overlay's content: an overlay further in
 * that opens together with this one has to be the newer of the two.
 */
export function useOverlayClose(onCloseAutoFocus?: (event: Event) => void) {
  const button = useRef<HTMLButtonElement>(null)
  const opener = useRef<HTMLElement>(null)
  const noteOpener = (element: HTMLElement | null) => {
    opener.current = element
  }
  const close = () => button.current?.click()
  const returnFocus = (event: Event) => {
    onCloseAutoFocus?.(event)
    if (event.defaultPrevented || !opener.current?.isConnected) return
    event.preventDefault()
    opener.current.focus({ preventScroll: true })
  }
  const closer = (
    <>
      <WhileOpen close={close} noteOpener={noteOpener} />
      <Dialog.Close ref={button} hidden tabIndex={-1} />
    </>
  )
  return { close, returnFocus, closer }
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
