/**
 * Sorts the items in the order of `ids`, which the user has chosen. Items that are not in `ids` are new. They come
 * first, in the server's order.
 */
export function sortByIds<Item extends { id: string }>(items: readonly Item[], ids: readonly string[]): Item[] {
  const placeOf = ({ id }: Item) => ids.indexOf(id)
  return [...items].sort((one, other) => placeOf(one) - placeOf(other))
}
