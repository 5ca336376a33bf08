import type { NavBlockId } from '@/core/pages/navTree'
import { orderNavItems, type NavLayoutPrefs, type SecondaryNavBlockId } from '@/shell/navigation/navLayout'
import { moveOnto } from '@/ui/lists/SortableList'

export type SegmentBlock = SecondaryNavBlockId | 'custom'

export const movePrimary = (layout: NavLayoutPrefs, id: string, onto: string): NavLayoutPrefs => ({
  ...layout,
  primary: moveOnto<NavBlockId>(layout.primary, id as NavBlockId, onto as NavBlockId),
})

export function moveSegment(layout: NavLayoutPrefs, block: SegmentBlock, id: string, onto: string) {
  const { order, hidden } = layout.secondary[block]
  const moved = { order: moveOnto(order, id, onto), hidden }
  return { ...layout, secondary: { ...layout.secondary, [block]: moved } }
}

export function showSegment(layout: NavLayoutPrefs, block: SegmentBlock, id: string, isShown: boolean) {
  const { order, hidden } = layout.secondary[block]
  const others = hidden.filter((each) => each !== id)
  const changed = { order, hidden: isShown ? others : [...others, id] }
  return { ...layout, secondary: { ...layout.secondary, [block]: changed } }
}

/** Adds new workspace pages to the layout. A page that is missing there could not be moved or hidden. */
export function addMissingCustomPages(layout: NavLayoutPrefs, pages: readonly { id: string }[]): NavLayoutPrefs {
  const { custom } = layout.secondary
  const order = orderNavItems(pages, custom).map(({ id }) => id)
  return { ...layout, secondary: { ...layout.secondary, custom: { ...custom, order } } }
}
