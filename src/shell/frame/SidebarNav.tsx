/*
 * Draws the sidebar with its search button, the collapsible navigation groups and the footer. The
 * groups are built from the account's layout, the plugin entries and the workspace pages, and the
 * address is resolved to one target that decides which rows are current. The set of expanded
 * groups is held above the groups, so both navigation and the user's clicks can change it. A click
 * on a row passes through a handler that may switch a segment within the open page; otherwise the
 * link navigates normally.
 */
import { ChevronDown, ChevronRight, LockKeyhole, Search } from 'lucide-react'
import { useEffect, useRef, useState, type MouseEvent, type ReactNode } from 'react'
import { Link } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import type { NavBlockId } from '@/core/pages/navTree'
import { useAssistantName } from '@/services/assistantName'
import { useGroupsBadge } from '@/services/notices/groupsBadge'
import { cn } from '@/ui/cn'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { refreshNavLayout, useNavLayoutStore } from '../navigation/navLayout'
import { setSegmentUrl, useSegmentLocation, type SegmentLocation } from '../navigation/segmentUrl'
import { useSidebarSources } from '../navigation/sidebarSources'
import { OPEN_COMMAND_PALETTE_EVENT } from '../palette/openCommandPalette'
import { resolveNavTarget } from './resolveNavTarget'
import { SidebarFooter } from './SidebarFooter'
import { buildSidebarGroups, isNavItemActive, type SidebarGroup, type SidebarItem } from './sidebarGroups'
import { CURRENT_SIDEBAR_ROW, SIDEBAR_ROW } from './sidebarRow'

/** The navigation sidebar of wide windows. */
export function SidebarNav({ commandPaletteEnabled }: { commandPaletteEnabled: boolean }) {
  const { isLoading, isAuthenticated } = useAuth()
  const location = useSegmentLocation()
  const { pathname, search } = location
  const isWide = !useIsMobile()
  // The pattern matches `/login` and `/login/x`, but not a longer word such as `/logins`.
  const isShown = isWide && isAuthenticated && !isLoading && !/^\/login(\/|$)/.test(pathname)
  const isLayoutKnown = useNavLayoutStore(({ ready }) => ready)

  // Runs again whenever the layout stops being ready while the sidebar is shown, so the next
  // layout is requested without a remount.
  useEffect(() => {
    if (isShown && !isLayoutKnown) void refreshNavLayout()
  }, [isShown, isLayoutKnown])

  if (!isShown) return null
  return (
    <aside
      data-cmp="SidebarNav"
      data-surface="chrome"
      className="flex h-full w-(--sidebar-w) shrink-0 flex-col border-r px-3 pt-[calc(var(--safe-area-top)+1.125rem)] pb-3 text-sm"
    >
      <p className="px-2 pb-3.5 font-serif text-xl font-semibold tracking-[.12em]">岚汐记</p>
      <SearchButton opensPalette={commandPaletteEnabled} />
      {/*
       * The lower edge fades to show that the list goes on. Focus rings are drawn inside the rows, because outside
       * they would be cut off at both sides.
       */}
      <nav
        aria-label="主导航"
        className="min-h-0 flex-1 scroll-pb-8 [scrollbar-width:none] overflow-y-auto [mask-image:linear-gradient(to_top,transparent,black_2rem)] pb-8 [&_:focus-visible]:-outline-offset-2"
      >
        <SidebarNavGroups location={location} />
      </nav>
      <SidebarFooter isProfileCurrent={resolveNavTarget(pathname, search)?.kind === 'me'} />
    </aside>
  )
}

function SearchButton({ opensPalette }: { opensPalette: boolean }) {
  return (
    <button
      type="button"
      className="mb-3 flex h-9 shrink-0 items-center gap-2 rounded-inner bg-fill px-2.5 text-muted-foreground transition-colors hover:bg-fill-hover"
      onClick={() => {
        // The window event spares the button a reference to the palette. Without a palette, the
        // search page opens instead.
        if (opensPalette) window.dispatchEvent(new Event(OPEN_COMMAND_PALETTE_EVENT))
        else appRouter.push('/search')
      }}
    >
      <Search className="size-4" aria-hidden="true" />
      {opensPalette ? '快速跳转' : '全局搜索'}
      {opensPalette && <kbd className="ml-auto font-sans text-2xs">Ctrl / ⌘ K</kbd>}
    </button>
  )
}

function SidebarNavGroups({ location }: { location: SegmentLocation }) {
  const { user } = useAuth()
  const assistantName = useAssistantName()
  const { total: groupNews } = useGroupsBadge()
  const layout = useNavLayoutStore((store) => store.layout)
  const { pluginEntries, workspace } = useSidebarSources()
  const isOnWorkspace = location.pathname === '/custom'
  // Workspace pages are listed only if they belong to the signed-in user. A temporary workspace
  // counts on `/custom` alone. Any other one also counts on pages such as `/notes`, but not below
  // `/custom/`. If there is neither a workspace nor a user, both ids are undefined and equal, yet
  // the pages still come out as undefined.
  const isOwnWorkspace =
    workspace?.userId === user?.id &&
    (isOnWorkspace || (!workspace?.temporary && !location.pathname.startsWith('/custom/')))
  const workspacePages = isOwnWorkspace ? workspace?.pages : undefined
  const groups = buildSidebarGroups({
    layout,
    pluginEntries,
    workspacePages,
    workspaceQuery: isOnWorkspace ? location.search : '',
  })
  const target = resolveNavTarget(location.pathname, location.search, workspacePages)
  const isActive = (group: SidebarGroup, item: SidebarItem) =>
    isNavItemActive(group.id, item, target, location.pathname)
  // If items of several groups match, the first group in the list wins. It is undefined when no
  // row matches the address.
  const activeGroup = groups.find((group) => group.items.some((item) => isActive(group, item)))?.id

  // Without an active group the set gets `undefined` and starts empty.
  const [expanded, setExpanded] = useState<ReadonlySet<NavBlockId>>(() => new Set(activeGroup && [activeGroup]))
  const [lastActive, setLastActive] = useState(activeGroup)
  // Sets state during rendering, so React renders again before the groups appear in the old state.
  // `lastActive` must be updated along with it, or this would repeat without end. As only a change
  // of group gets here, a group that the user collapses stays collapsed while its pages are open.
  // Groups opened earlier remain expanded.
  if (activeGroup !== lastActive) {
    setLastActive(activeGroup)
    if (activeGroup) setExpanded(new Set([...expanded, activeGroup]))
  }
  const open = (id: NavBlockId) => setExpanded(new Set([...expanded, id]))
  // Builds a new set each time, because React ignores a state update with the same object.
  const toggle = (id: NavBlockId) =>
    setExpanded(new Set(expanded.has(id) ? [...expanded].filter((other) => other !== id) : [...expanded, id]))

  return groups.map((group) => (
    <Group
      key={group.id}
      group={group}
      isActive={group.id === activeGroup}
      isExpanded={expanded.has(group.id)}
      news={group.id === 'assistant' ? groupNews : 0}
      onOpen={() => open(group.id)}
      onToggle={() => toggle(group.id)}
    >
      {(item) => (
        <Leaf
          key={item.leafId ?? item.path}
          item={item}
          label={group.id === 'assistant' && item.leafId === 'home' ? assistantName : item.label}
          news={item.badge === 'groups' ? groupNews : 0}
          isCurrent={isActive(group, item)}
          onFollow={(event) => switchInPlace(event, { group, item, location, hasPages: !!workspacePages })}
        />
      )}
    </Group>
  ))
}

interface Follow {
  group: SidebarGroup
  item: SidebarItem
  location: SegmentLocation
  /**
   * True for an empty list of pages as well; it is false only while no list applies.
   */
  hasPages: boolean
}

/** If the link leads to a segment of the open page, only switches the segment instead of navigating. */
function switchInPlace(event: MouseEvent, { group, item, location, hasPages }: Follow): void {
  // With a modifier key the browser handles the click itself, for example by opening a new tab.
  if (event.metaKey || event.ctrlKey || event.shiftKey) return
  // Only a link into `/notes` that names a segment qualifies, and only while `/notes` itself is
  // open. The default action must be prevented, or the link would navigate as well.
  if (group.id === 'memory' && location.pathname === '/notes' && item.path.startsWith('/notes?seg=')) {
    event.preventDefault()
    // Passes on the query alone: `/notes?seg=diary` becomes `?seg=diary`.
    setSegmentUrl(item.path.slice(item.path.indexOf('?')), 'push')
  } else if (group.id === 'custom' && location.pathname === '/custom' && hasPages) {
    event.preventDefault()
    setSegmentUrl(item.path)
  }
}

interface GroupProps {
  group: SidebarGroup
  isActive: boolean
  isExpanded: boolean
  /** The number of unread messages in the group. */
  news: number
  /**
   * Called when the title link is clicked. It only ever expands, so following the link does not
   * close a group that is already open.
   */
  onOpen: () => void
  onToggle: () => void
  /**
   * Renders one item. The group decides where the item goes, and the parent supplies its label,
   * count and click handler.
   */
  children: (item: SidebarItem) => ReactNode
}

function Group({ group, isActive, isExpanded, news, onOpen, onToggle, children }: GroupProps) {
  const { icon: Icon, title, items } = group
  // Items without a section belong here too, since only `related` is split off.
  const main = items.filter(({ section }) => section !== 'related')
  const related = items.filter(({ section }) => section === 'related')
  // The list stays in the document while collapsed, so the button's `aria-controls` refers to an
  // existing element in both states.
  const listId = `sidebar-group-${group.id}`
  const Chevron = isExpanded ? ChevronDown : ChevronRight
  return (
    <section data-nav-block={group.id} className="not-first:mt-1">
      <div className={cn(SIDEBAR_ROW, 'gap-0 p-0', isActive && !isExpanded && CURRENT_SIDEBAR_ROW)}>
        <Link
          href={group.path}
          onClick={onOpen}
          className={cn(
            'flex h-full min-w-0 flex-1 items-center gap-2.5 rounded-inner pl-2.5',
            isActive && 'font-semibold',
          )}
        >
          <Icon size={17} tone={isActive ? 'duotone' : 'mono'} aria-hidden="true" />
          <span className="truncate">{title}</span>
          {news > 0 && <Count total={news} label={`${news} 条群组未读`} />}
        </Link>
        <button
          type="button"
          aria-label={`${isExpanded ? '收起' : '展开'}${title}`}
          aria-expanded={isExpanded}
          aria-controls={listId}
          onClick={onToggle}
          className="grid h-full w-9 shrink-0 place-items-center rounded-inner text-muted-foreground"
        >
          <Chevron className="size-3.5" />
        </button>
      </div>
      <div id={listId} hidden={!isExpanded}>
        {main.map(children)}
        {related.length > 0 && (
          <div className="mt-1 border-t border-border pt-1">
            {main.length > 0 && <p className="px-2.5 py-1 pl-9.25 text-2xs text-muted-foreground">相关功能</p>}
            {related.map(children)}
          </div>
        )}
      </div>
    </section>
  )
}

interface LeafProps {
  item: SidebarItem
  label: string
  news: number
  isCurrent: boolean
  onFollow: (event: MouseEvent) => void
}

function Leaf({ item, label, news, isCurrent, onFollow }: LeafProps) {
  // An item without a `skillId` is not locked, whatever the list contains.
  const isLocked = useSidebarSources(({ lockedSkills }) => !!item.skillId && lockedSkills.includes(item.skillId))
  const row = useRef<HTMLAnchorElement>(null)
  const Icon = item.icon
  // In a low window the current row may be outside of the visible part of the list.
  useEffect(() => {
    // `nearest` scrolls as little as possible, and not at all if the row is already in full view.
    if (isCurrent) row.current?.scrollIntoView({ block: 'nearest' })
  }, [isCurrent])
  return (
    <Link
      ref={row}
      href={item.path}
      title={label}
      aria-current={isCurrent ? 'page' : undefined}
      data-nav-leaf={item.leafId}
      onClick={onFollow}
      className={cn(SIDEBAR_ROW, 'pl-9.25 text-muted-foreground', isCurrent && CURRENT_SIDEBAR_ROW)}
    >
      <Icon size={16} tone={isCurrent ? 'duotone' : 'mono'} aria-hidden="true" className="shrink-0" />
      <span className="truncate">{label}</span>
      {news > 0 && <Count total={news} />}
      {isLocked && <LockKeyhole className="ml-auto size-3.5 shrink-0" aria-label="未解锁" />}
    </Link>
  )
}

/**
 * With a label, the role `img` makes screen readers announce that text in place of the bare
 * number. Without one, the number is read as ordinary text. A total of 99 is shown as it is, and
 * 120 becomes `99+`.
 */
const Count = ({ total, label }: { total: number; label?: string }) => (
  <span
    aria-label={label}
    role={label ? 'img' : undefined}
    className="ml-auto grid h-4.5 min-w-4.5 shrink-0 place-items-center rounded-full bg-badge px-1.25 text-2xs leading-none font-semibold text-badge-foreground"
  >
    {total > 99 ? '99+' : total}
  </span>
)
