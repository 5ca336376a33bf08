/** Up to this distance a press counts as a click, even if it has selected a letter. */
const SLOP_PX = 8

/**
 * Keeps a card closed when the user selects text in it. Browsers fire a click when the mouse button is released, and
 * the card would open before the user can copy the text.
 */
export function ignoreClickAfterSelection(): () => void {
  let pressedAt = { x: 0, y: 0 }
  let isSelecting = false
  const press = ({ clientX: x, clientY: y }: PointerEvent) => {
    pressedAt = { x, y }
    isSelecting = false
  }
  const select = () => (isSelecting = true)
  const release = (event: MouseEvent) => {
    const { detail, clientX, clientY } = event
    // Only single mouse clicks are ignored: `detail` is 0 for a click by keyboard, and 2 for a double click.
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
