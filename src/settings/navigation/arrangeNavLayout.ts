import type { NavLayoutPrefs, SecondaryNavBlockId } from '@/shell/navigation/navLayout'

/** Takes an entry out and puts it where another one stands; those between close up. */
function moveOnto<Id extends string>(order: readonly Id[], id: string, onto: string): Id[] {
  const from = order.indexOf(id as Id)
  const to = order.indexOf(onto as Id)
  if (from < 0 || to < 0) return [...order]
  const rest = order.filter((_, place) => place !== from)
  return [...rest.slice(0, to), order[from]!, ...rest.slice(to)]
}

export const movePrimary = (layout: NavLayoutPrefs, id: string, onto: string): NavLayoutPrefs => ({
  ...layout,
  primary: moveOnto(layout.primary, id, onto),
})

export function moveSegment(layout: NavLayoutPrefs, block: SecondaryNavBlockId, id: string, onto: string) {
  const { order, hidden } = layout.secondary[block]
  const moved = { order: moveOnto(order, id, onto), hidden }
  return { ...layout, secondary: { ...layout.secondary, [block]: moved } }
}

export function showSegment(layout: NavLayoutPrefs, block: SecondaryNavBlockId, id: string, isShown: boolean) {
  const { order, hidden } = layout.secondary[block]
  const others = hidden.filter((each) => each !== id)
  const changed = { order, hidden: isShown ? others : [...others, id] }
  return { ...layout, secondary: { ...layout.secondary, [block]: changed } }
}
