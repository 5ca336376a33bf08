/** A hand is never quite still, and selects a letter at times. */
const SLOP_PX = 8

/**
 * The release after words were selected is a click on the card around them, too: it would open that, in place of
 * leaving the words to be copied.
 */
export function selectWithoutPressing(): () => void {
  let pressedAt = { x: 0, y: 0 }
  let isSelecting = false
  const press = ({ clientX: x, clientY: y }: PointerEvent) => {
    pressedAt = { x, y }
    isSelecting = false
  }
  const select = () => (isSelecting = true)
  const release = (event: MouseEvent) => {
    const { detail, clientX, clientY } = event
    // Keys press with a count of 0, and a second click selects the word that it is on.
    if (!isSelecting || detail !== 1 || getSelection()?.isCollapsed !== false) return
    if (Math.hypot(clientX - pressedAt.x, clientY - pressedAt.y) < SLOP_PX) return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('pointerdown', press, true)
  document.addEventListener('selectstart', select, true)
  document.addEventListener('click', release, true)
  return () => {
    document.removeEventListener('pointerdown', press, true)
    document.removeEventListener('selectstart', select, true)
    document.removeEventListener('click', release, true)
  }
}
