interface BatchOptions<Owner, Item> {
  owners: readonly Owner[]
  /** The items loaded earlier. If loading an item fails, the earlier one is returned. */
  previous: readonly Item[]
  load: (owner: Owner, previous: Item | undefined) => Promise<Item>
  /** Returns false once the screen has closed. */
  isWanted?: () => boolean
}

const AT_ONCE = 4

/** Loads an item for each owner (such as a project), a few at a time. If one fails, the others are still loaded. */
export async function loadOwnersInBatches<Owner extends { id: string }, Item extends { id: string }>({
  owners,
  previous,
  load,
  isWanted = () => true,
}: BatchOptions<Owner, Item>): Promise<{ items: Item[]; isIncomplete: boolean }> {
  const known = new Map(previous.map((item) => [item.id, item]))
  const items: Item[] = []
  let isIncomplete = false
  for (let at = 0; at < owners.length && isWanted(); at += AT_ONCE) {
    const batch = owners.slice(at, at + AT_ONCE)
    const answers = await Promise.allSettled(batch.map(async (owner) => load(owner, known.get(owner.id))))
    for (const [place, answer] of answers.entries()) {
      const item = answer.status === 'fulfilled' ? answer.value : known.get(batch[place]!.id)
      if (answer.status === 'rejected') isIncomplete = true
      if (item) items.push(item)
    }
  }
  if (!isWanted()) throw new DOMException('读取已取消', 'AbortError')
  return { items, isIncomplete }
}
