const CONTENT = '[data-message-tail], [data-surface], button, a, p, img'
/** Kept free over every composer. */
const FREE_PX = 48
const FIGURE_PX = 94
export const SMALLEST = 0.56
/** Where head and shoulders are, from the right. */
const COLUMNS = [24, 42, 60, 78]

/** How large the figure may be, up to 1, without covering what can be read or tapped. */
export function roomForFigure(stage: Element): number {
  const { right, bottom } = stage.getBoundingClientRect()
  const isTaken = (x: number, y: number) =>
    document.elementsFromPoint?.(right - x, bottom - y).some((element) => {
      const content = element.closest(CONTENT)
      return content !== null && !content.closest('[data-chat-dock]') && !content.contains(stage)
    })
  for (let y = FREE_PX + 4; y <= FIGURE_PX; y += 6)
    if (COLUMNS.some((x) => isTaken(x, y))) return Math.max(SMALLEST, (y - 6) / FIGURE_PX)
  return 1
}
