import { useEffect, useEffectEvent, useLayoutEffect } from 'react'

/**
 * Sheets and questions that open later lie above the viewer: their containers stay in use, only what they hold now
 * rests.
 */
const belowOf = (room: Element): HTMLElement[] =>
  Array.from(document.body.children)
    .filter((element) => element !== room)
    .flatMap((element) => ((element as HTMLElement).dataset.portalRoot ? Array.from(element.children) : [element]))
    .filter((element): element is HTMLElement => element instanceof HTMLElement && !element.inert)

/** Whatever is open outside and does not rest was opened later: the key is for that layer. */
const isCovered = (room: Element): boolean =>
  [...document.querySelectorAll('[role=dialog], [role=alertdialog], [role=menu]')].some(
    (layer) => !room.contains(layer) && !layer.closest('[inert]'),
  )

/** The viewer has the keyboard and the presses to itself, until something opens above it. */
export function useOwnRoom(room: HTMLElement, onClose: () => void): void {
  useLayoutEffect(() => {
    const opener = document.activeElement
    const below = belowOf(room)
    for (const element of below) element.inert = true
    return () => {
      for (const element of below) element.inert = false
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [room])

  const close = useEffectEvent(onClose)
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      // The button that opened a sheet may be gone when it closes, and the keyboard is nowhere then.
      if (event.target === document.body) handOver(event, room)
      // While a place's name is written, the same key ends a choice of the input method.
      if (event.key !== 'Escape' || event.isComposing || isCovered(room)) return
      event.stopImmediatePropagation()
      close()
    }
    // A dialog below would take a press on a picture for one beside itself.
    const keep = (event: Event) => event.stopPropagation()
    window.addEventListener('keydown', onKeyDown, true)
    room.addEventListener('pointerdown', keep)
    return () => {
      window.removeEventListener('keydown', onKeyDown, true)
      room.removeEventListener('pointerdown', keep)
    }
  }, [room])
}

function handOver({ key }: KeyboardEvent, room: HTMLElement): void {
  const pictures = room.querySelector<HTMLElement>('.yarl__container')
  pictures?.focus()
  if (key !== 'Escape') pictures?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
}
