const AT_ONCE = 250

/** Works through a long list with pauses, in which the app can answer a tap. */
export async function eachInPieces<Item>(
  items: readonly Item[],
  take: (item: Item, place: number) => void,
): Promise<void> {
  for (const [place, item] of items.entries()) {
    if (place && place % AT_ONCE === 0) await new Promise((resolve) => setTimeout(resolve))
    take(item, place)
  }
}
