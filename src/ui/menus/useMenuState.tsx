import { useEffect, useEffectEvent, useState, type MouseEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'

export interface MenuStateProps {
  /** Only for a menu whose state is controlled by the caller. */
  open?: boolean
  /** Opens the menu at once. Needed if the user pressed its button before its code was loaded. */
  defaultOpen?: boolean
  onOpenChange?: (open: boolean) => void
}

/** The open state of a menu. The back action closes the menu first, and leaving its page closes it too. */
export function useMenuState({ open: given, defaultOpen = false, onOpenChange: report }: MenuStateProps = {}) {
  const [own, setOwn] = useState(defaultOpen)
  const open = given ?? own
  const onOpenChange = (next: boolean) => {
    setOwn(next)
    report?.(next)
  }
  return { open, onOpenChange, closer: open && <WhileOpen close={() => onOpenChange(false)} /> }
}

/** When a menu was last closed. */
let closedAt = 0
const noteClosing = (): void => {
  closedAt = performance.now()
}

/** Whether the press at the time `pressedAt` has closed a menu. */
export const hasClosedMenu = (pressedAt: number): boolean => closedAt > pressedAt

function WhileOpen({ close }: { close: () => void }) {
  const { pageActive } = usePageActivity()
  const leave = useEffectEvent(close)
  useBackInterceptor(() => {
    close()
    return true
  })
  useEffect(() => noteClosing, [])
  // The main pages stay mounted when the user leaves them, and an open menu would then cover the next page.
  useEffect(() => {
    if (!pageActive) leave()
  }, [pageActive])
  return null
}

/** A tap that closes a menu must not press anything else, and must not open the soft keyboard. */
export function refuseClosingTaps(): void {
  let pressedAt = 0
  const press = ({ target, timeStamp }: Event) => {
    // The buttons of a toast above the menu still work.
    pressedAt = (target as Element).closest('[data-sonner-toast]') ? Infinity : timeStamp
  }
  const lift = (event: Event) => {
    if (hasClosedMenu(pressedAt) && event.cancelable) event.preventDefault()
  }
  document.addEventListener('pointerdown', press, true)
  document.addEventListener('touchend', lift, { capture: true, passive: false })
}

/**
 * A click handler for the content of a menu. Without it, a click in the menu would also open the card or row around the
 * menu's button, because React passes events from a portal on to its parent components.
 */
export const stopClickPropagation = (event: MouseEvent): void => event.stopPropagation()
