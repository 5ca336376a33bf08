import { appRouteTable } from '@/core/pages/appRouteTable'
import { ALL_NAV_LEAVES, findNavBlock } from '@/core/pages/navTree'
import { PAGE_TITLES } from '@/core/pages/pageTitles'
import { usePcDensityStore } from './listDensity'

export interface CommandPaletteItem {
  id: string
  label: string
  hint?: string
  /** The heading under which the item is listed. */
  group: '导航' | '页面' | '动作' | '最近'
  href?: string
  keywords: string
  /** Runs an action instead of opening a page. */
  run?: () => void
}

/** Pages that are not offered as commands, for example because they only work when a link opens them. */
const EXCLUDED_ROUTES = new Set([
  '/login',
  '/bind-phone',
  '/invite',
  '/agreement',
  '/privacy',
  '/share/message',
  '/chat',
  '/profile/security/wechat-callback',
  '/workout/share',
  // These pages show nothing without a parameter in the URL, such as an id.
  '/diary-detail',
  '/goal-detail',
  '/star-detail',
  '/star-network',
  '/tasks/detail',
  '/project-detail',
  '/project-conversation',
  '/group-chat',
  '/groups/join',
  '/wechat-records/detail',
  '/workout/play',
  '/workout/clip',
  '/audio-player',
  '/browser',
])
const EXCLUDED_AREAS = ['/auth/', '/share/', '/p/', '/login/', '/system/', '/skills/']

const isOffered = (route: string): boolean =>
  !route.includes('[') && !EXCLUDED_ROUTES.has(route) && !EXCLUDED_AREAS.some((area) => `${route}/`.startsWith(area))

const titleOf = (route: string): string => PAGE_TITLES[route] ?? (route.slice(1).replace(/[/-]+/g, ' ').trim() || route)

const ACTIONS: readonly CommandPaletteItem[] = [
  {
    id: 'action:search',
    label: '全局搜索',
    hint: '日记 / 随记 / 目标 / 待办 / 对话 / 资产',
    group: '动作',
    href: '/search',
    keywords: 'search 搜索 查找',
  },
  {
    id: 'action:create-diary',
    label: '写一篇日记',
    hint: '手动创建日记',
    group: '动作',
    href: '/create-diary',
    keywords: '新建 日记 diary',
  },
  {
    id: 'action:create-goal',
    label: '定一个目标',
    hint: '创建目标与关键结果',
    group: '动作',
    href: '/create-goal',
    keywords: '新建 目标 goal okr',
  },
  {
    id: 'action:settings',
    label: '设置中心',
    hint: '主题 / 通知 / 存储 / 账号安全',
    group: '动作',
    href: '/profile/theme',
    keywords: 'settings 设置 主题 通知',
  },
  {
    id: 'action:toggle-density',
    label: '切换列表密度',
    hint: '舒适 / 紧凑（PC 列表行高）',
    group: '动作',
    keywords: 'density 密度 紧凑 行高',
    run: () => usePcDensityStore.getState().toggleDensity(),
  },
]

function buildPlaces(): CommandPaletteItem[] {
  const places = ALL_NAV_LEAVES.map(({ id, block, label, href }): CommandPaletteItem => {
    const blockLabel = findNavBlock(block)?.label
    return {
      id: `nav:${block}:${id}`,
      label,
      hint: blockLabel ? `${blockLabel} · ${href}` : href,
      group: '导航',
      href,
      keywords: `${label} ${blockLabel ?? ''}`,
    }
  })
  const pages = Object.keys(appRouteTable)
    .filter((route) => isOffered(route) && !places.some(({ href }) => href === route))
    .sort((a, b) => a.localeCompare(b))
    .map((route): CommandPaletteItem => ({
      id: `page:${route}`,
      label: titleOf(route),
      hint: route,
      group: '页面',
      href: route,
      keywords: route,
    }))
  return [...places, ...pages, ...ACTIONS]
}

/** All pages and actions of the palette, with the recently opened ones first. */
export function buildCommandPaletteItems({ recentHrefs = [] }: { recentHrefs?: readonly string[] }) {
  const items = buildPlaces()
  const recent = [...new Set(recentHrefs)].flatMap((href) => items.find((item) => item.href === href) ?? [])
  return [
    ...recent.map((item): CommandPaletteItem => ({
      ...item,
      id: `recent:${item.id}`,
      group: '最近',
      hint: item.label,
    })),
    ...items.filter((item) => !recent.includes(item)),
  ]
}

export function filterCommandPaletteItems(items: readonly CommandPaletteItem[], query: string): CommandPaletteItem[] {
  const wanted = query.trim().toLowerCase()
  return items.filter(({ label, hint = '', keywords, href = '' }) =>
    [label, hint, keywords, href].join(' ').toLowerCase().includes(wanted),
  )
}
