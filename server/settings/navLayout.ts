import { ACTION_SEGMENT_LABELS } from '../../src/core/pages/actionHub.ts'
import type { NavBlockId } from '../../src/core/pages/navTree.ts'
import { MEMORY_SEGMENT_LABELS, STAR_SEGMENT_LABELS } from '../../src/core/pages/pageSegments.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { World } from '../World.ts'

interface Block {
  order?: string[]
  hidden?: string[]
}
/** The order that the user has chosen for the tabs. Tabs that it doesn't contain come after the others. */
export interface NavLayout {
  primary?: string[]
  secondary?: Record<string, Block | undefined>
}

export const navLayoutOf = (world: World) =>
  oneRecordPerUser<{ layout: NavLayout | null }>(world, 'navLayout', { layout: null })

const TABS: Record<NavBlockId, string> = {
  assistant: '助理',
  memory: '记忆',
  goals: '行动',
  star: '星图',
  custom: 'zu',
}
const SEGMENTS: Record<string, Record<string, string>> = {
  memory: MEMORY_SEGMENT_LABELS,
  goals: ACTION_SEGMENT_LABELS,
  star: STAR_SEGMENT_LABELS,
}

/** The tabs at the bottom, and those within a page. */
export const TAB_NAMES = [TABS, ...Object.values(SEGMENTS)].flatMap((labels) => Object.values(labels))

/** Moves a tab to a place, counted from 1 among the visible tabs. Returns their names in the new order. */
export function moveTab(world: World, userId: string, name: string, place: number): string[] {
  const layout = navLayoutOf(world).read(userId).layout ?? {}
  const block = Object.keys(SEGMENTS).find((id) => Object.values(SEGMENTS[id]!).includes(name))
  const labels: Record<string, string> = block ? SEGMENTS[block]! : TABS
  const { order = [], hidden = [] } = block ? (layout.secondary?.[block] ?? {}) : { order: layout.primary }
  const all = [...new Set([...order, ...Object.keys(labels)])].filter((id) => id in labels)
  const moved = all.find((id) => labels[id] === name)!
  // A hidden tab becomes visible when it is moved.
  const stillHidden = hidden.filter((id) => id !== moved)
  const seen = all.filter((id) => id !== moved && !stillHidden.includes(id))
  seen.splice(place - 1, 0, moved)
  const next = [...seen, ...all.filter((id) => stillHidden.includes(id))]
  const changed: NavLayout = block
    ? { ...layout, secondary: { ...layout.secondary, [block]: { order: next, hidden: stillHidden } } }
    : { ...layout, primary: next }
  navLayoutOf(world).change(userId, { layout: changed })
  return seen.map((id) => labels[id]!)
}
