import { APP_NAV_TREE, type NavBlockId } from './navTree'
import { isSameRoute } from './routePath'

export interface PrimaryTab {
  key: NavBlockId
  path: string
  label: string
}

/** One tab for each block of the navigation tree. */
export const NAV_PRIMARY_TABS: readonly PrimaryTab[] = APP_NAV_TREE.map(({ id, href, label }) => ({
  key: id,
  path: href,
  label,
}))

export const findPrimaryTab = (path: string): PrimaryTab | undefined =>
  NAV_PRIMARY_TABS.find((tab) => isSameRoute(tab.path, path))

export const isPrimaryTabPath = (path: string): boolean => findPrimaryTab(path) !== undefined

export const isHomePath = (path: string): boolean => isSameRoute(path, '/')

/** The tabs in the user's order. Tabs that `order` doesn't contain follow in their default order. */
export function orderPrimaryTabs(order: readonly string[]): PrimaryTab[] {
  const named = order.flatMap((id) => NAV_PRIMARY_TABS.filter(({ key }) => key === id))
  return [...new Set([...named, ...NAV_PRIMARY_TABS])]
}
