/** A list in the order that the user gave it. What has come since then stands first, as the server has it. */
export function keepOrder<Item extends { id: string }>(items: readonly Item[], ids: readonly string[]): Item[] {
  const placeOf = ({ id }: Item) => ids.indexOf(id)
  return [...items].sort((one, other) => placeOf(one) - placeOf(other))
}
