const NAMED = 3

/** The first texts and the number of the others, short enough for a notice. */
export function listSome(texts: readonly string[]): string {
  const more = texts.length - NAMED
  return texts.slice(0, NAMED).join('、') + (more > 0 ? `，另有 ${more} 项` : '')
}
