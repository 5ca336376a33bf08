const SIDEBAR_WIDTH = 260
const MIN_WIDTH = 420
const MAX_WIDTH = 2400

export const DEFAULT_PANE_WIDTH = MIN_WIDTH

/** Limits the width of the pane, so that at least `MIN_WIDTH` remains for the page beside it. */
export function clampPaneWidth(width: number, viewportWidth = 0): number {
  const most = viewportWidth > 0 ? Math.min(MAX_WIDTH, viewportWidth - SIDEBAR_WIDTH - MIN_WIDTH) : MAX_WIDTH
  return Math.max(Math.min(MIN_WIDTH, most), Math.min(most, Math.round(width)))
}

/** Half of the room beside the sidebar. */
export const defaultPaneWidth = (viewportWidth = 0): number =>
  viewportWidth > 0 ? clampPaneWidth((viewportWidth - SIDEBAR_WIDTH) / 2, viewportWidth) : DEFAULT_PANE_WIDTH
