import { useEffect, useEffectEvent, useState } from 'react'

const FOCUSABLE =
  'a[href], button:not([disabled]), input:not([disabled]), select, textarea:not([disabled]), [tabindex="0"]'

/** The open panels, the newest last. Only the newest one handles keys. */
const panels: HTMLElement[] = []

/**
 * Keeps the focus inside an open panel. When the panel closes, the element that had the focus before gets it back.
 * Escape closes the newest panel.
 */
export function useFocusTrap(onEscape: () => void): (panel: HTMLElement | null) => void {
  const [panel, setPanel] = useState<HTMLElement | null>(null)
  const escape = useEffectEvent(onEscape)
  useEffect(() => {
    if (!panel) return
    const before = document.activeElement as HTMLElement | null
    panels.push(panel)
    if (!panel.contains(before)) panel.focus({ preventScroll: true })
    const onKeyDown = (event: KeyboardEvent) => {
      if (panels[panels.length - 1] !== panel || event.isComposing || event.defaultPrevented) return
      if (isInOtherOverlay(panel)) return
      if (event.key === 'Escape') {
        event.preventDefault()
        event.stopPropagation()
        escape()
      } else if (event.key === 'Tab') keepInside(panel, event)
    }
    document.addEventListener('keydown', onKeyDown, true)
    return () => {
      document.removeEventListener('keydown', onKeyDown, true)
      panels.splice(panels.lastIndexOf(panel), 1)
      if (before?.isConnected) before.focus({ preventScroll: true })
    }
  }, [panel])
  return setPanel
}

/** Whether the focus is in a dialog or menu above the panel, which handles its own keys. */
function isInOtherOverlay(panel: HTMLElement): boolean {
  const overlay = document.activeElement?.closest('[role$="dialog"], [role="menu"]')
  return Boolean(overlay) && !overlay!.contains(panel) && !panel.contains(overlay!)
}

function keepInside(panel: HTMLElement, event: KeyboardEvent): void {
  const stops = Array.from(panel.querySelectorAll<HTMLElement>(FOCUSABLE)).filter((element) => element.offsetParent)
  const first = stops[0] ?? panel
  const last = stops[stops.length - 1] ?? panel
  const current = document.activeElement
  if (!event.shiftKey && (current === last || !panel.contains(current))) {
    event.preventDefault()
    first.focus()
  } else if (event.shiftKey && (current === first || current === panel || !panel.contains(current))) {
    event.preventDefault()
    last.focus()
  }
}
