import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { jottingTime, type Jotting } from './jotting'

/**
 * Brings newer copies and new jottings into an open list, oldest first. One from before `start`, where the list begins,
 * waits for its page: alone it would look like the neighbour of what is years younger.
 */
export function mergeJottings(
  current: readonly Jotting[],
  incoming: readonly Jotting[],
  { removedIds = [], start = -Infinity }: { removedIds?: readonly string[]; start?: number } = {},
): Jotting[] {
  const merged = [...current]
  for (const jotting of incoming) {
    const at = merged.findIndex((shown) => isSameJotting(shown, jotting))
    if (at >= 0) merged[at] = takeOver(merged[at]!, jotting)
    else if (jottingTime(jotting) >= start) {
      // News belong near the end.
      let place = merged.length
      while (place && jottingTime(merged[place - 1]!) > jottingTime(jotting)) place -= 1
      merged.splice(place, 0, jotting)
    }
  }
  const removed = new Set(removedIds)
  return removed.size ? merged.filter(({ id }) => !removed.has(id)) : merged
}

/** One that is still on its way is known by the id that this device gave it. */
export const isSameJotting = (shown: Jotting, copy: Jotting): boolean =>
  shown.id === copy.id || (shown.clientId !== undefined && shown.clientId === copy.clientId)

/** The row stays the same one, and a copy that says nothing new does not have it drawn again. */
export function takeOver(shown: Jotting, copy: Jotting): Jotting {
  const rowId = rowKeyOf(shown)
  const next = rowId === copy.id ? copy : { ...copy, rowId }
  return JSON.stringify(shown) === JSON.stringify(next) ? shown : next
}
