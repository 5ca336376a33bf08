/** Signatures in the URLs of files. They change even if the files stay the same, so they are ignored when comparing. */
const SIGNATURE = /([?&])(?:Expires|Signature|OSSAccessKeyId|security-token)=[^&"]*/gi

const contentOf = (value: unknown): string => (JSON.stringify(value) ?? '').replace(SIGNATURE, '$1')

export const isSameContent = (one: unknown, other: unknown): boolean => contentOf(one) === contentOf(other)

/**
 * Returns the newer list, but with the older objects where the content is the same, so that only changed rows are
 * rendered again. If nothing has changed, it returns the older list itself.
 */
export function reuseUnchanged<Item>(
  older: readonly Item[],
  newer: readonly Item[],
  idOf: (item: Item) => string,
): Item[] {
  const known = new Map(older.map((item) => [idOf(item), item]))
  const merged = newer.map((item) => {
    const before = known.get(idOf(item))
    return before !== undefined && isSameContent(before, item) ? before : item
  })
  const isSame = merged.length === older.length && merged.every((item, at) => item === older[at])
  return isSame ? (older as Item[]) : merged
}
