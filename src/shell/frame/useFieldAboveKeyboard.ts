import { useEffect } from 'react'
import { focusedField } from '@/ui/layout/focusedField'

/** Room that stays between a field and the keyboard's edge. */
const MARGIN_PX = 12

/**
 * A soft keyboard covers or shrinks the page after the field was focused, so browsers and web views may leave the
 * field behind it. The composer is not concerned: its dock moves by itself.
 */
export function useFieldAboveKeyboard(): void {
  useEffect(() => {
    const viewport = window.visualViewport
    if (!viewport) return
    let { height } = viewport
    const show = () => {
      const field = focusedField()
      // When the keyboard goes, the page stays where it was scrolled to.
      const isLower = viewport.height < height
      height = viewport.height
      if (!isLower || !field || viewport.scale > 1 || field.closest('[data-chat-keyboard-dock]')) return
      const { top, bottom } = field.getBoundingClientRect()
      const highest = viewport.offsetTop + MARGIN_PX
      const lowest = viewport.offsetTop + viewport.height - MARGIN_PX
      // A field higher than the room that is left scrolls its caret into view by itself: its middle may be far from that.
      const hasRoom = bottom - top <= lowest - highest
      if (hasRoom && bottom > lowest && top > highest) field.scrollIntoView({ block: 'center' })
    }
    const schedule = () => requestAnimationFrame(show)
    viewport.addEventListener('resize', schedule)
    return () => viewport.removeEventListener('resize', schedule)
  }, [])
}
