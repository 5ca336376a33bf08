import { DEFAULT_NAV_LAYOUT, normalizeNavLayout } from '../navigation/navLayout'
import type { SidebarPluginEntry } from '../navigation/sidebarSources'
import { resolveNavTarget } from './resolveNavTarget'
import { buildSidebarGroups } from './sidebarGroups'

test.each([
  ['/', 'assistant home'],
  ['/groups/join', 'assistant groups'],
  ['/notes?seg=connections', 'assistant connections'],
  ['/p/mcp-server/x', 'assistant connections'],
  ['/notes/', 'memory timeline'],
  ['/notes/stream?seg=finance', 'memory finance'],
  ['/diaries/2026', 'memory diary'],
  ['/map', 'memory assets'],
  ['/goals?seg=habits', 'goals habits'],
  ['/goals?seg=projects', 'goals tasks'],
  ['/project-conversation/new', 'goals tasks'],
  ['/mindfulness', 'goals todos'],
  ['/profile/graph?tab=milestone', 'star track'],
  ['/custom?seg=b', 'custom b'],
  ['/custom?seg=gone', 'custom a'],
  ['/custom/edit', 'custom workspace'],
  ['/profile/theme', 'me'],
  ['/assistant-settings', 'me'],
  ['/system/rewards', 'none'],
  ['/mapping', 'none'],
])('%s belongs to %s', (address, place) => {
  const [path, search = ''] = address.split('?')
  const pages = ['a', 'b'].map((id) => ({ id, label: id }))
  const target = resolveNavTarget(path, search && `?${search}`, pages)
  expect(target?.kind === 'leaf' ? `${target.blockId} ${target.leafId}` : (target?.kind ?? 'none')).toBe(place)
})

const listed = (groups: ReturnType<typeof buildSidebarGroups>) =>
  Object.fromEntries(groups.map(({ id, items }) => [id, items.map(({ label }) => label).join(' ')]))

test('groups and segments have the order of the account, without hidden ones', () => {
  const goals = { order: ['goals', 'tasks', 'todos'], hidden: ['habits'] }
  const groups = buildSidebarGroups({ layout: normalizeNavLayout({ primary: ['star'], secondary: { goals } }) })
  expect(groups.map(({ id }) => id)).toEqual(['star', 'assistant', 'memory', 'goals', 'custom'])
  expect(listed(groups)).toMatchObject({ goals: '目标 任务 待办', memory: '随记 日记 网盘 记账 长期记忆' })
})

test("plug-ins are listed in the group they name, and the workspace shows the user's own pages", () => {
  const entry = (label: string, sidebarGroup?: string) =>
    ({ path: `/p/${label}`, label, sidebarGroup, icon: () => null }) as unknown as SidebarPluginEntry
  const groups = buildSidebarGroups({
    layout: DEFAULT_NAV_LAYOUT,
    pluginEntries: [entry('白噪音', '身心'), entry('占星'), entry('翻译', '日常')],
    workspacePages: [{ id: 'b', label: '读书' }],
    workspaceQuery: '?seg=a&x=1',
  })
  expect(listed(groups)).toMatchObject({
    assistant: '首页 群组 应用连接 翻译',
    goals: '任务 待办 目标 打卡 白噪音',
    star: '星域 星轨 洞察 占星',
    custom: '读书',
  })
  expect(groups.at(-1)!.items[0]!.path).toBe('/custom?seg=b&x=1')
})
