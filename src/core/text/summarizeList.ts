const MAX_LISTED = 3

/** The first texts and the number of the others, short enough for a notice. */
export function summarizeList(texts: readonly string[]): string {
  const more = texts.length - MAX_LISTED
  return texts.slice(0, MAX_LISTED).join('、') + (more > 0 ? `，另有 ${more} 项` : '')
}
