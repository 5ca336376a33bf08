import { useEffect, useEffectEvent, useLayoutEffect } from 'react'

/**
 * The elements that become `inert` while the viewer is open. For a portal root, these are only its current children:
 * sheets that are added to it later, above the viewer, have to work.
 */
const elementsBelow = (room: Element): HTMLElement[] =>
  Array.from(document.body.children)
    .filter((element) => element !== room)
    .flatMap((element) => ((element as HTMLElement).dataset.portalRoot ? Array.from(element.children) : [element]))
    .filter((element): element is HTMLElement => element instanceof HTMLElement && !element.inert)

/**
 * Whether a dialog or menu is open above the viewer. Then Escape closes that one, not the viewer. Dialogs below the
 * viewer are `inert` and don't count.
 */
const isCovered = (room: Element): boolean =>
  [...document.querySelectorAll('[role=dialog], [role=alertdialog], [role=menu]')].some(
    (layer) => !room.contains(layer) && !layer.closest('[inert]'),
  )

/** Makes everything below the viewer `inert`, and closes the viewer with Escape. Sheets above the viewer still work. */
export function useModalLayer(room: HTMLElement, onClose: () => void): void {
  useLayoutEffect(() => {
    const opener = document.activeElement
    const below = elementsBelow(room)
    for (const element of below) element.inert = true
    return () => {
      for (const element of below) element.inert = false
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [room])

  const close = useEffectEvent(onClose)
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      // When a sheet closes and the button that opened it no longer exists, nothing has the focus. The pictures get it
      // then.
      if (event.target === document.body) focusPictures(event, room)
      // While the user composes text with an input method, Escape only cancels the composition.
      if (event.key !== 'Escape' || event.isComposing || isCovered(room)) return
      event.stopImmediatePropagation()
      close()
    }
    // Otherwise a press on the viewer would close a dialog below it, because it is a click outside that dialog.
    const keep = (event: Event) => event.stopPropagation()
    window.addEventListener('keydown', onKeyDown, true)
    room.addEventListener('pointerdown', keep)
    return () => {
      window.removeEventListener('keydown', onKeyDown, true)
      room.removeEventListener('pointerdown', keep)
    }
  }, [room])
}

function focusPictures({ key }: KeyboardEvent, room: HTMLElement): void {
  const pictures = room.querySelector<HTMLElement>('.yarl__container')
  pictures?.focus()
  if (key !== 'Escape') pictures?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
}
