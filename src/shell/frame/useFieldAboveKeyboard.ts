import { useEffect } from 'react'
import { focusedField } from '@/ui/layout/focusedField'

/** The minimum distance between the field and the keyboard. */
const MARGIN_PX = 12

/**
 * Scrolls the focused field into view when a soft keyboard opens. The keyboard covers or shrinks the page after the
 * field was focused, so browsers and web views may leave the field behind it. The chat's composer is excluded, because
 * it moves by itself.
 */
export function useFieldAboveKeyboard(): void {
  useEffect(() => {
    const viewport = window.visualViewport
    if (!viewport) return
    let { height } = viewport
    const show = () => {
      const field = focusedField()
      // When the keyboard closes, the page keeps its scroll position.
      const isLower = viewport.height < height
      height = viewport.height
      if (!isLower || !field || viewport.scale > 1 || field.closest('[data-chat-keyboard-dock]')) return
      const { top, bottom } = field.getBoundingClientRect()
      const highest = viewport.offsetTop + MARGIN_PX
      const lowest = viewport.offsetTop + viewport.height - MARGIN_PX
      // A field that is taller than the visible area scrolls its caret into view by itself. Centring such a field could
      // hide the caret.
      const hasRoom = bottom - top <= lowest - highest
      if (hasRoom && bottom > lowest && top > highest) field.scrollIntoView({ block: 'center' })
    }
    const schedule = () => requestAnimationFrame(show)
    viewport.addEventListener('resize', schedule)
    return () => viewport.removeEventListener('resize', schedule)
  }, [])
}
