import { useEffect, useEffectEvent } from 'react'

interface ArrowKeysOptions {
  index: number
  count: number
  enabled: boolean
  onIndexChange: (index: number) => void
}

const OVERLAY = ':is([role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"])'
const NOT_FOR_SEGMENTS = `input, textarea, select, [contenteditable]:not([contenteditable="false"]), [data-no-segment-keys], ${OVERLAY}`
/** Checks `data-state`, because the sidebar drawer stays in the document while it is closed. */
const OPEN_OVERLAY = `[aria-modal="true"]:not([data-state="closed"]), ${OVERLAY}[data-state="open"]`

/** Switches between segments by the left and right arrow keys, but not while a sheet or menu is open. */
export function useSegmentArrowKeys({ index, count, enabled, onIndexChange }: ArrowKeysOptions): void {
  const step = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || event.metaKey || event.ctrlKey || event.altKey) return
    if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return
    if (event.target instanceof Element && event.target.closest(NOT_FOR_SEGMENTS)) return
    if (document.querySelector(OPEN_OVERLAY)) return
    const next = index + (event.key === 'ArrowLeft' ? -1 : 1)
    if (next < 0 || next >= count) return
    event.preventDefault()
    onIndexChange(next)
  })
  const isActive = enabled && count > 1
  useEffect(() => {
    if (!isActive) return
    const press = (event: KeyboardEvent) => step(event)
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [isActive])
}
