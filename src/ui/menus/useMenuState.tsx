import { useEffect, useEffectEvent, useState, type MouseEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'

export interface MenuStateProps {
  /** Only for a menu that is closed from elsewhere; otherwise it keeps its own state. */
  open?: boolean
  /** It was asked for before its code was there. */
  defaultOpen?: boolean
  onOpenChange?: (open: boolean) => void
}

/** The open state of a menu that the back action closes first, and that never outlives the view of its page. */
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

/** Whether a press, told by its time, has put a menu away. */
export const hasClosedMenu = (pressedAt: number): boolean => closedAt > pressedAt

function WhileOpen({ close }: { close: () => void }) {
  const { pageActive } = usePageActivity()
  const leave = useEffectEvent(close)
  useBackInterceptor(() => {
    close()
    return true
  })
  useEffect(() => noteClosing, [])
  // Main pages stay mounted, and with them a menu that lies above every page.
  useEffect(() => {
    if (!pageActive) leave()
  }, [pageActive])
  return null
}

/** The finger that puts a menu away presses nothing else, and brings up no keyboard. */
export function refuseClosingTaps(): void {
  let pressedAt = 0
  const press = ({ target, timeStamp }: Event) => {
    // A notice above the menu is answered all the same.
    pressedAt = (target as Element).closest('[data-sonner-toast]') ? Infinity : timeStamp
  }
  const lift = (event: Event) => {
    if (hasClosedMenu(pressedAt) && event.cancelable) event.preventDefault()
  }
  document.addEventListener('pointerdown', press, true)
  document.addEventListener('touchend', lift, { capture: true, passive: false })
}

/** For presses in a menu: the card or row from which it was opened would take them for its own. */
export const keepToMenu = (event: MouseEvent): void => event.stopPropagation()
