/**
 * Marks that people write without thinking of markdown, each behind its character before: `2*3*4`, `138****5678`,
 * `^_^`, `(*^▽^*)`, `好~~~`.
 */
export const AS_WRITTEN =
  /\d\*+(?=\d)|[\^<>=@.。;￣╯╰-]_(?=[\^<>=@.。;￣╯╰-])|[(（]\*(?=[\^>≧￣])|[\^<≦￣]\*(?=[)）])|[^~]~{3,}/g

const WRITTEN_HERE = new RegExp(`^(?:${AS_WRITTEN.source})`)

/** How many of the marks at `rest`, behind the character `before`, are letters. */
export function countAsWritten(before: string, rest: string): number {
  if (!'*_~'.includes(rest[0]!)) return 0
  return (WRITTEN_HERE.exec((before || ' ') + rest.slice(0, 30))?.[0].length ?? 1) - 1
}
