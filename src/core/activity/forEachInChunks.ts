const ITEMS_PER_PIECE = 250

/** Processes a long list with short pauses, so that the app still responds to taps. */
export async function forEachInChunks<Item>(
  items: readonly Item[],
  take: (item: Item, place: number) => void,
): Promise<void> {
  for (const [place, item] of items.entries()) {
    if (place && place % ITEMS_PER_PIECE === 0) await new Promise((resolve) => setTimeout(resolve))
    take(item, place)
  }
}
