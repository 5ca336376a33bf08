const NAMED = 3

/** As many as a notice has room for. */
export function listSome(texts: readonly string[]): string {
  const more = texts.length - NAMED
  return texts.slice(0, NAMED).join('、') + (more > 0 ? `，另有 ${more} 项` : '')
}
