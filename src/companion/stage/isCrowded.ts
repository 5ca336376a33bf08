const CONTENT = '[data-message-tail], [data-surface], button, a, p, img'
/** Kept free over every composer. */
const FREE_PX = 48
const FIGURE = { width: 102, height: 94 }

/** Whether the figure at its full size would cover something that can be read or tapped. */
export function isCrowded(stage: Element): boolean {
  const { right, bottom } = stage.getBoundingClientRect()
  const reaches = (x: number, y: number) =>
    document.elementsFromPoint?.(right - x, bottom - y).some((element) => {
      const content = element.closest(CONTENT)
      return content !== null && !content.closest('[data-chat-dock]') && !content.contains(stage)
    })
  for (let y = FREE_PX + 4; y < FIGURE.height; y += 10)
    for (let x = 10; x < FIGURE.width; x += 20) if (reaches(x, y)) return true
  return false
}
