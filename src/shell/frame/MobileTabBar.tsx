/*
 * Draws the bottom navigation of phones and marks its presence with attributes on the root
 * element. The current path selects the active tab, and on a page without a tab nothing is
 * rendered. The order of the tabs comes from the navigation layout store, the marks for new
 * content from the badge hook. A tap first runs the bar's own handler and then follows the link.
 */
import { useEffect } from 'react'
import { Link, useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { findPrimaryTab, orderPrimaryTabs, type PrimaryTab } from '@/core/pages/primaryTabs'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { cn } from '@/ui/cn'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { NAV_BLOCK_ICONS } from '../navigation/navIcons'
import { useNavLayoutStore } from '../navigation/navLayout'
import { dispatchTabRetap } from '../navigation/segmentUrl'
import { useTabBadges } from '../navigation/useTabBadges'
import { useSoftKeyboardOpen } from './useSoftKeyboardOpen'

/** The tab bar for the five main pages. It is shown on phones, and only on these pages. */
export function MobileTabBar() {
  const [path] = useLocation()
  const { user } = useAuth()
  const current = findPrimaryTab(path)
  // On a wide window the main pages still render the bar, and `tablet:hidden` hides it. This flag
  // therefore controls the work behind the bar, such as the badges and the root attributes, and
  // not the markup.
  const isShown = useIsMobile() && current !== undefined
  const isKeyboardOpen = useSoftKeyboardOpen()
  const order = useNavLayoutStore((store) => store.layout.primary)
  const { dots, markTabSeen, refresh } = useTabBadges({ enabled: isShown, activeTab: current?.key, scopeKey: user?.id })
  const isAside = isShown && isKeyboardOpen

  // A finished task no longer counts as new when it was deleted or archived.
  useRefreshAfterChanges({ active: isShown, onRefresh: refresh })

  useRootAttribute('data-mobile-tabbar', isShown)
  useRootAttribute('data-mobile-tabbar-keyboard', isAside)
  // Reads the store directly, so a change of `ready` alone does not run this again. A change of
  // tab does, which gives a layout that is still not ready another request.
  useEffect(() => {
    const { ready, refresh } = useNavLayoutStore.getState()
    if (isShown && !ready) void refresh()
  }, [isShown, current])

  // Stays below the hooks, since React needs the same hooks in the same order on each render.
  if (!current) return null
  const tap = ({ key, path: tabPath }: PrimaryTab) => {
    if (key !== 'custom') markTabSeen(key)
    // `current` is still the page from before the navigation, so equal keys mean a tap on the tab
    // that is already open.
    if (key === current.key) dispatchTabRetap(tabPath)
  }
  return (
    <nav
      aria-label="底部导航"
      aria-hidden={isAside}
      data-cmp="MobileTabBar"
      data-surface="chrome"
      className={cn(
        'fixed inset-x-0 bottom-0 z-tabbar flex h-tabbar border-t pb-safe-bottom tablet:hidden',
        isAside && 'invisible',
      )}
    >
      {orderPrimaryTabs(order).map((tab) => (
        <Tab
          key={tab.key}
          tab={tab}
          isActive={tab.key === current.key}
          hasNews={tab.key !== 'custom' && tab.key !== current.key && dots[tab.key]}
          isReachable={!isAside}
          onTap={() => tap(tab)}
        />
      ))}
    </nav>
  )
}

interface TabProps {
  tab: PrimaryTab
  isActive: boolean
  hasNews: boolean
  isReachable: boolean
  onTap: () => void
}

function Tab({ tab: { key, path, label }, isActive, hasNews, isReachable, onTap }: TabProps) {
  const Icon = NAV_BLOCK_ICONS[key]
  return (
    <Link
      href={path}
      // A tap on the active tab adds no history entry. Otherwise the back button would first lead to the same page.
      replace={isActive}
      onClick={onTap}
      aria-current={isActive ? 'page' : undefined}
      aria-label={hasNews ? `${label}，有更新` : undefined}
      tabIndex={isReachable ? undefined : -1}
      className={cn(
        'relative flex min-w-0 flex-1 flex-col items-center justify-center gap-0.5 text-2xs',
        isActive
          ? 'font-semibold text-primary before:absolute before:-top-px before:h-0.5 before:w-5 before:rounded-full before:bg-primary'
          : 'text-muted-foreground',
      )}
    >
      <Icon size={22} tone={isActive ? 'duotone' : 'mono'} aria-hidden="true" />
      <span className="max-w-full truncate">{label}</span>
      {hasNews && (
        <span
          data-testid={`tab-dot-${key}`}
          className="absolute top-2 left-1/2 ml-2.5 size-2 rounded-full bg-badge ring-2 ring-background"
        >
          <span className="sr-only">有更新</span>
        </span>
      )}
    </Link>
  )
}

function useRootAttribute(name: string, isOn: boolean): void {
  useEffect(() => {
    // Nothing has to be removed here when the flag goes off. The cleanup of the previous run has
    // already done that, and it also runs on unmount.
    if (!isOn) return
    document.documentElement.setAttribute(name, 'on')
    return () => document.documentElement.removeAttribute(name)
  }, [name, isOn])
}
