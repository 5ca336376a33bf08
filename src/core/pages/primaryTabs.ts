import { APP_NAV_TREE, type NavBlockId } from './navTree'
import { isSameRoute } from './routePath'

export interface PrimaryTab {
  key: NavBlockId
  path: string
  label: string
}

/** One tab for each block of the tree. */
export const NAV_PRIMARY_TABS: readonly PrimaryTab[] = APP_NAV_TREE.map(({ id, href, label }) => ({
  key: id,
  path: href,
  label,
}))

export const findPrimaryTab = (path: string): PrimaryTab | undefined =>
  NAV_PRIMARY_TABS.find((tab) => isSameRoute(tab.path, path))

export const isPrimaryTabPath = (path: string): boolean => findPrimaryTab(path) !== undefined

export const isHomePath = (path: string): boolean => isSameRoute(path, '/')

/** The user's order first; tabs that it does not name follow as the tree has them. */
export function orderPrimaryTabs(order: readonly string[]): PrimaryTab[] {
  const named = order.flatMap((id) => NAV_PRIMARY_TABS.filter(({ key }) => key === id))
  return [...new Set([...named, ...NAV_PRIMARY_TABS])]
}
