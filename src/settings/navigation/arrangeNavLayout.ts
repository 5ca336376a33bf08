import type { NavBlockId } from '@/core/pages/navTree'
import type { NavLayoutPrefs, SecondaryNavBlockId } from '@/shell/navigation/navLayout'
import { moveOnto } from '@/ui/lists/SortableList'

export const movePrimary = (layout: NavLayoutPrefs, id: string, onto: string): NavLayoutPrefs => ({
  ...layout,
  primary: moveOnto<NavBlockId>(layout.primary, id as NavBlockId, onto as NavBlockId),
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
