import { CLOUD_PC_PATH, PROJECT_TASK_NEW_PATH, resolveActionSegment } from '@/core/pages/actionHub'
import type { NavBlockId } from '@/core/pages/navTree'
import { DEFAULT_MEMORY_SEGMENT, isMemorySegment, resolveStarSegment } from '@/core/pages/pageSegments'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import type { WorkspacePage } from '../navigation/sidebarSources'

/** The entry that the sidebar marks as current: a leaf of the navigation tree, or the user's profile and settings. */
export type NavTarget = { kind: 'leaf'; blockId: NavBlockId; leafId: string } | { kind: 'me' }

type Place = [block: NavBlockId, leaf: string]

/** Each of these places also includes all pages below its path. */
const AREAS: readonly (readonly [path: string, place: Place])[] = [
  ['/custom', ['custom', 'workspace']],
  ['/diaries', ['memory', 'diary']],
  ['/drive', ['memory', 'assets']],
  ['/map', ['memory', 'assets']],
  ['/finance', ['memory', 'finance']],
  ['/p/finance', ['memory', 'finance']],
  ['/habits', ['goals', 'habits']],
  ['/p/habits', ['goals', 'habits']],
  ['/todos', ['goals', 'todos']],
  ['/tasks', ['goals', 'tasks']],
  ['/workout', ['goals', 'todos']],
  ['/mindfulness', ['goals', 'todos']],
  ['/focus', ['goals', 'todos']],
  ['/white-noise', ['goals', 'todos']],
  ['/p/white-noise', ['goals', 'todos']],
  ['/p/connectors', ['assistant', 'connections']],
  ['/p/mcp', ['assistant', 'connections']],
  ['/p/mcp-server', ['assistant', 'connections']],
  ['/groups', ['assistant', 'groups']],
]

const PAGES: Partial<Record<string, Place>> = {
  '/': ['assistant', 'home'],
  '/app-connections': ['assistant', 'connections'],
  '/group-chat': ['assistant', 'groups'],
  '/goal-detail': ['goals', 'goals'],
  '/create-goal': ['goals', 'goals'],
  '/scheduled-tasks': ['goals', 'tasks'],
  '/project-detail': ['goals', 'tasks'],
  '/project-conversation': ['goals', 'tasks'],
  [PROJECT_TASK_NEW_PATH]: ['goals', 'tasks'],
  [CLOUD_PC_PATH]: ['goals', 'tasks'],
}

const isWithin = (route: string, area: string): boolean => route === area || route.startsWith(`${area}/`)

export function resolveNavTarget(
  path: string | null | undefined,
  search: string,
  workspacePages: readonly WorkspacePage[] = [],
): NavTarget | undefined {
  if (!path) return undefined
  const route = normalizeRoutePath(path)
  const query = new URLSearchParams(search)
  const seg = query.get('seg')
  if (isWithin(route, '/system')) return undefined
  const place = placeByQuery(route, seg, query, workspacePages)
  if (place) return leaf(place)
  if (isSettingsCenterPath(route) || ['/profile', '/health', '/skills'].some((area) => isWithin(route, area)))
    return { kind: 'me' }
  const known = PAGES[route] ?? AREAS.find(([area]) => isWithin(route, area))?.[1]
  return known && leaf(known)
}

const leaf = ([blockId, leafId]: Place): NavTarget => ({ kind: 'leaf', blockId, leafId })

/** For pages with segments, where the query parameters name the segment. */
function placeByQuery(
  route: string,
  seg: string | null,
  query: URLSearchParams,
  workspacePages: readonly WorkspacePage[],
): Place | undefined {
  switch (route) {
    case '/custom':
      return ['custom', (workspacePages.find(({ id }) => id === seg) ?? workspacePages[0])?.id ?? 'workspace']
    case '/profile/graph':
      return ['star', resolveStarSegment(seg, query.get('tab'))]
    case '/notes':
    case '/notes/stream':
      if (route === '/notes' && seg === 'connections') return ['assistant', 'connections']
      return ['memory', isMemorySegment(seg) ? seg : DEFAULT_MEMORY_SEGMENT]
    case '/goals':
      return ['goals', resolveActionSegment(seg, query.get('view'))]
    default:
      return undefined
  }
}
