/** A horizontal swipe that starts in an element with this attribute doesn't change the panel. */
export const NO_PANEL_SWIPE_ATTR = 'data-no-panel-swipe'

const SETTLE_SHARE = 0.25
const SETTLE_SPEED = 0.5 // px per ms

interface PanelPosition {
  width: number
  panel: number
  panelCount: number
}

/** Undefined until the finger has moved far enough to tell the direction. */
export function swipeDirection(dx: number, dy: number, threshold = 8): 'horizontal' | 'vertical' | undefined {
  if (Math.abs(dx) <= threshold && Math.abs(dy) <= threshold) return undefined
  return Math.abs(dx) > Math.abs(dy) ? 'horizontal' : 'vertical'
}

/** Whether the element, or one of its parents inside `box`, scrolls sideways. */
export function scrollsSideways(element: Element, box?: Element): boolean {
  for (let node: Element | null = element; node && node !== box; node = node.parentElement)
    if (node.scrollWidth > node.clientWidth + 2 && /auto|scroll/.test(getComputedStyle(node).overflowX)) return true
  return false
}

/**
 * How far the panel follows the finger: at most to the next panel, and not at all if there is none in that direction.
 */
export function clampPanelDrag({ deltaX, width, panel, panelCount }: PanelPosition & { deltaX: number }): number {
  if (!Number.isFinite(deltaX) || !(width > 0) || panelCount <= 1) return 0
  const right = panel > 0 ? width : 0
  const left = panel < panelCount - 1 ? -width : 0
  return Math.min(right, Math.max(left, deltaX))
}

/**
 * The panel to show when the finger is lifted. A drag of at least a quarter of the width, or a quick flick, moves on by
 * one panel.
 */
export function settlePanel(drag: PanelPosition & { offset: number; velocity: number }): number {
  const { offset, velocity, width, panel, panelCount } = drag
  if (panelCount <= 1 || offset === 0) return panel
  if (Math.abs(offset) < width * SETTLE_SHARE && Math.abs(velocity) < SETTLE_SPEED) return panel
  return Math.min(panelCount - 1, Math.max(0, panel + (offset < 0 ? 1 : -1)))
}

/** The `transform` of a strip of panels side by side, each as wide as the container. */
export function panelTransform(panel: number, offset: number): string {
  const percent = panel ? -100 * panel : 0
  const px = Math.round(offset)
  if (!px) return `translateX(${percent}%)`
  return percent ? `translateX(calc(${percent}% + ${px}px))` : `translateX(${px}px)`
}
