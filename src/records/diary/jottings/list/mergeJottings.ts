import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { jottingTime, type Jotting } from './jotting'

/**
 * Merges updated and new jottings into a list that is sorted from old to new. New jottings that are older than `start`
 * are left out: the list is not loaded that far back yet, and will get them with an older page.
 */
export function mergeJottings(
  current: readonly Jotting[],
  incoming: readonly Jotting[],
  { removedIds = [], start = -Infinity }: { removedIds?: readonly string[]; start?: number } = {},
): Jotting[] {
  const merged = [...current]
  for (const jotting of incoming) {
    const at = merged.findIndex((shown) => isSameJotting(shown, jotting))
    if (at >= 0) merged[at] = updateShownJotting(merged[at]!, jotting)
    else if (jottingTime(jotting) >= start) {
      // New jottings usually belong near the end, so the search begins there.
      let place = merged.length
      while (place && jottingTime(merged[place - 1]!) > jottingTime(jotting)) place -= 1
      merged.splice(place, 0, jotting)
    }
  }
  const removed = new Set(removedIds)
  return removed.size ? merged.filter(({ id }) => !removed.has(id)) : merged
}

/** A jotting that is still being sent has no server id yet, so it is recognised by its `clientId`. */
export const isSameJotting = (shown: Jotting, copy: Jotting): boolean =>
  shown.id === copy.id || (shown.clientId !== undefined && shown.clientId === copy.clientId)

/**
 * Replaces a listed jotting with a newer copy. To avoid needless rendering, the row keeps its key, and `shown` itself
 * is returned if nothing has changed.
 */
export function updateShownJotting(shown: Jotting, copy: Jotting): Jotting {
  const rowId = rowKeyOf(shown)
  const next = rowId === copy.id ? copy : { ...copy, rowId }
  return JSON.stringify(shown) === JSON.stringify(next) ? shown : next
}
