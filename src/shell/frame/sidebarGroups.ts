import { APP_NAV_TREE, type NavBlock, type NavBlockId } from '@/core/pages/navTree'
import { isSameRoute } from '@/core/pages/routePath'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import { NAV_BLOCK_ICONS, navLeafIcon } from '../navigation/navIcons'
import {
  isSecondaryNavBlock,
  SECONDARY_NAV_BLOCKS,
  visibleSegments,
  type NavLayoutPrefs,
} from '../navigation/navLayout'
import type { SidebarPluginEntry, WorkspacePage } from '../navigation/sidebarSources'
import type { NavTarget } from './resolveNavTarget'

export interface SidebarItem {
  path: string
  label: string
  icon: BrandIcon
  skillId?: string
  /** The id of a leaf of the navigation tree, or of a workspace page. Entries of plug-ins have none. */
  leafId?: string
  badge?: 'groups'
  section?: 'main' | 'related'
}

export interface SidebarGroup {
  id: NavBlockId
  title: string
  path: string
  icon: BrandIcon
  items: SidebarItem[]
}

interface SidebarInput {
  layout: NavLayoutPrefs
  pluginEntries?: readonly SidebarPluginEntry[]
  /** The user's own workspace pages. Without them, the sidebar has only one entry for the workspace. */
  workspacePages?: readonly WorkspacePage[] | null
  /**
   * The query string of the open workspace page. The links to workspace pages keep its parameters and only change
   * `seg`.
   */
  workspaceQuery?: string
}

export function buildSidebarGroups({ layout, pluginEntries = [], workspacePages, workspaceQuery = '' }: SidebarInput) {
  const groups = APP_NAV_TREE.map((block): SidebarGroup => ({
    id: block.id,
    title: block.label,
    path: block.href,
    icon: NAV_BLOCK_ICONS[block.id],
    items: [
      ...(block.id === 'custom' && workspacePages
        ? workspacePages.map((page) => workspaceItem(page, workspaceQuery))
        : inUserOrder(treeItems(block), block.id, layout)),
      ...pluginEntries.filter((entry) => groupOfPlugin(entry.sidebarGroup) === block.id).map(pluginItem),
    ],
  }))
  const first = layout.primary.flatMap((id) => groups.filter((group) => group.id === id))
  return [...new Set([...first, ...groups])]
}

const withoutQuery = (href: string): string => href.replace(/\?.*$/, '')

const treeItems = ({ id, href, leaves }: NavBlock): SidebarItem[] =>
  leaves
    .filter(({ sidebar }) => sidebar !== false)
    .map((leaf) => ({
      path: leaf.href,
      label: leaf.label,
      icon: navLeafIcon(leaf.id),
      skillId: leaf.skillId,
      leafId: leaf.id,
      badge: leaf.badge,
      section: id === 'assistant' || withoutQuery(leaf.href) === withoutQuery(href) ? 'main' : 'related',
    }))

/** Sorts the segments in the user's order and removes hidden ones. Items that aren't segments keep their position. */
function inUserOrder(items: SidebarItem[], blockId: NavBlockId, layout: NavLayoutPrefs): SidebarItem[] {
  if (!isSecondaryNavBlock(blockId)) return items
  const segments = SECONDARY_NAV_BLOCKS.find(({ id }) => id === blockId)?.segments ?? []
  const visible = visibleSegments(blockId, layout)
  return items.flatMap((item) => {
    if (!item.leafId || !segments.includes(item.leafId)) return item
    const next = visible.shift()
    return items.filter(({ leafId }) => leafId === next)
  })
}

function workspaceItem({ id, label }: WorkspacePage, workspaceQuery: string): SidebarItem {
  const query = new URLSearchParams(workspaceQuery)
  query.set('seg', id)
  return { path: `/custom?${query.toString()}`, label, icon: NAV_BLOCK_ICONS.custom, leafId: id }
}

const pluginItem = ({ path, label, icon, skillId }: SidebarPluginEntry): SidebarItem => ({
  path,
  label,
  icon,
  skillId,
  section: 'related',
})

function groupOfPlugin(name?: string): NavBlockId {
  if (name === 'assistant' || name === '日常') return 'assistant'
  if (name === 'memory') return 'memory'
  return name === 'goals' || name === '规划' || name === '身心' ? 'goals' : 'star'
}

export const isNavItemActive = (
  groupId: NavBlockId,
  item: Pick<SidebarItem, 'leafId' | 'path'>,
  target: NavTarget | undefined,
  route: string,
): boolean =>
  item.leafId
    ? target?.kind === 'leaf' && target.blockId === groupId && target.leafId === item.leafId
    : isSameRoute(route, item.path)
