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

function WhileOpen({ close }: { close: () => void }) {
  const { pageActive } = usePageActivity()
  const leave = useEffectEvent(close)
  useBackInterceptor(() => {
    close()
    return true
  })
  // Main pages stay mounted, and with them a menu that lies above every page.
  useEffect(() => {
    if (!pageActive) leave()
  }, [pageActive])
  return null
}

/** For presses in a menu: the card or row from which it was opened would take them for its own. */
export const keepToMenu = (event: MouseEvent): void => event.stopPropagation()
