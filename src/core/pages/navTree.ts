import {
  ACTION_SEGMENT_LABELS,
  ACTION_SEGMENTS,
  actionSegmentHref,
  CLOUD_PC_PATH,
  DEFAULT_ACTION_SEGMENT,
  PROJECT_TASK_NEW_PATH,
} from './actionHub'
import { SKILLS_FEATURE_ENABLED, SYSTEM_FEATURE_ENABLED } from './featureFlags'
import {
  DEFAULT_MEMORY_SEGMENT,
  DEFAULT_STAR_SEGMENT,
  MEMORY_SEGMENT_LABELS,
  MEMORY_SEGMENTS,
  memorySegmentHref,
  STAR_SEGMENT_LABELS,
  STAR_SEGMENTS,
  starSegmentHref,
} from './pageSegments'

export type NavBlockId = 'assistant' | 'memory' | 'goals' | 'star' | 'custom'

export interface NavLeaf {
  id: string
  block: NavBlockId
  label: string
  href: string
  /** The skill that unlocks this feature. While the skill is locked, the sidebar marks the entry. */
  skillId?: string
  /** Shows the number of unread group messages beside the entry. */
  badge?: 'groups'
  /** False hides the entry in the sidebar. The command palette and the layout settings still show it. */
  sidebar?: boolean
}

export interface NavBlock {
  id: NavBlockId
  label: string
  href: string
  leaves: NavLeaf[]
}

type LeafOfBlock = Omit<NavLeaf, 'block'>

const block = (id: NavBlockId, label: string, href: string, leaves: LeafOfBlock[]): NavBlock => ({
  id,
  label,
  href,
  leaves: leaves.map((leaf) => ({ ...leaf, block: id })),
})

export const CONNECTIONS_NAV_LEAF: NavLeaf = {
  id: 'connections',
  block: 'assistant',
  label: '应用连接',
  href: '/app-connections',
}

const MEMORY_LEAVES: LeafOfBlock[] = [
  ...MEMORY_SEGMENTS.map((segment) => ({
    id: segment,
    label: MEMORY_SEGMENT_LABELS[segment],
    href: memorySegmentHref(segment, { explicit: true }),
    ...(segment === 'finance' && { skillId: 'finance' }),
  })),
  { id: 'footprint', label: '足迹地图', href: '/map', sidebar: false },
  { id: 'health', label: '健康', href: '/health', skillId: 'health', sidebar: false },
]

// These links always contain `seg`: without it the page would open the segment that was used last.
const [tasksLeaf, ...otherActionLeaves] = ACTION_SEGMENTS.map((segment): LeafOfBlock => ({
  id: segment,
  label: ACTION_SEGMENT_LABELS[segment],
  href: `/goals?seg=${segment}`,
  ...(segment === 'habits' && { skillId: 'habits' }),
}))

const ACTION_LEAVES: LeafOfBlock[] = [
  tasksLeaf!,
  { id: 'projects', label: '工作区', href: actionSegmentHref('tasks', 'projects'), sidebar: false },
  ...otherActionLeaves,
  { id: 'cloud-pc', label: '云电脑', href: CLOUD_PC_PATH, sidebar: false },
  { id: 'project-task-new', label: '新建项目任务', href: PROJECT_TASK_NEW_PATH, sidebar: false },
  { id: 'workout', label: '训练', href: '/workout', skillId: 'workout', sidebar: false },
  { id: 'mindfulness', label: '放松', href: '/mindfulness', skillId: 'mindfulness', sidebar: false },
]

const STAR_LEAVES: LeafOfBlock[] = [
  ...STAR_SEGMENTS.map((segment) => ({
    id: segment,
    label: STAR_SEGMENT_LABELS[segment],
    href: `/profile/graph?seg=${segment}`,
  })),
  ...(SKILLS_FEATURE_ENABLED ? [{ id: 'skills', label: '技能', href: '/skills', sidebar: false }] : []),
  ...(SYSTEM_FEATURE_ENABLED ? [{ id: 'system', label: '系统', href: '/system' }] : []),
]

/** The app's navigation, in five blocks. The icons are in the components that show it. */
export const APP_NAV_TREE: readonly NavBlock[] = [
  block('assistant', '助理', '/', [
    { id: 'home', label: '首页', href: '/' },
    { id: 'groups', label: '群组', href: '/groups', badge: 'groups' },
    CONNECTIONS_NAV_LEAF,
  ]),
  block('memory', '记忆', memorySegmentHref(DEFAULT_MEMORY_SEGMENT), MEMORY_LEAVES),
  block('goals', '行动', actionSegmentHref(DEFAULT_ACTION_SEGMENT), ACTION_LEAVES),
  block('star', '星图', starSegmentHref(DEFAULT_STAR_SEGMENT), STAR_LEAVES),
  block('custom', 'zu', '/custom', [{ id: 'workspace', label: '工作台', href: '/custom' }]),
]

export const ALL_NAV_LEAVES: readonly NavLeaf[] = APP_NAV_TREE.flatMap(({ leaves }) => leaves)

/** The user's own page, which the bottom of the sidebar and the drawer link to. */
export const PROFILE_NAV_ENTRY = { path: '/profile', label: '我的' } as const

export const findNavBlock = (id: string): NavBlock | undefined => APP_NAV_TREE.find((place) => place.id === id)
