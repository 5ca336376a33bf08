import { ASSISTANT_PAGES } from './assistantPages'
import { normalizeRoutePath } from './routePath'

/** The places whose visits are counted, with the names that reports show. */
const OWN_LABELS: Record<string, string> = {
  '/': '助理首页',
  '/assessment': '心理测评',
  '/audio-player': '音频播放器',
  '/assistant-settings:persona': '管家设置 · 人格',
  '/assistant-settings:proactive': '管家设置 · 主动关怀',
  '/assistant-settings:advanced': '管家设置 · 进阶',
  '/assistant-settings/companion-motions': '陪伴角色动作',
  '/browser': '应用内浏览器',
  '/call': '通话',
  '/call/records': '通话记录',
  '/create-diary': '新建日记',
  '/create-goal': '新建目标',
  '/custom/edit': '编辑zu工作台',
  '/custom:page': 'zu · 自定义页面',
  '/custom:overview': 'zu · 总览',
  '/custom:gallery': 'zu · 模板库',
  '/diary-detail': '日记详情',
  '/explore-stars': '探索星域',
  '/drive:images': '网盘 · 图片',
  '/drive:audios': '网盘 · 音频',
  '/drive:videos': '网盘 · 视频',
  '/drive:files': '网盘 · 文档',
  '/drive:webpages': '网盘 · 网页',
  '/goal-detail': '目标详情',
  '/goals:goals': '行动 · 目标',
  '/goals:habits': '行动 · 打卡',
  '/goals:todos': '行动 · 待办',
  '/goals:tasks': '行动 · 任务',
  '/goals:tasks-cloud': '任务 · 云任务',
  '/goals:tasks-projects': '任务 · 工作区',
  '/goals:tasks-scheduled': '任务 · 定时',
  '/group-chat': '群聊',
  '/groups/join': '加入群组',
  '/image-search': '图片搜索',
  '/invite': '邀请好友',
  '/message-cards': '消息卡片',
  '/notes:timeline': '记忆 · 随记',
  '/notes:diary': '记忆 · 日记',
  '/notes:assets': '记忆 · 网盘',
  '/notes:finance': '记忆 · 记账',
  '/notes:ai-memory': '记忆 · 长期记忆',
  '/notes/stream': '随记详情',
  '/pages': '网页详情',
  '/pages/list': '我的网页',
  '/p/finance/statistics': '记账 · 统计',
  '/p/finance/create': '记一笔',
  '/p/finance/detail': '账单详情',
  '/p/connectors': '外部连接器',
  '/p/white-noise': '白噪音',
  '/p/skill-packs:mine': '技能 · 我的技能',
  '/p/skill-packs:official': '技能 · 官方技能',
  '/profile/deletion': '注销账号',
  '/profile/graph:domain': '星图 · 星域',
  '/profile/graph:track': '星图 · 星轨',
  '/profile/graph:insight': '星图 · 洞察',
  '/profile/more-settings': '更多设置',
  '/project-conversation': '项目会话',
  '/project-conversation:files': '项目文件',
  '/project-conversation/new': '新建项目任务',
  '/project-detail': '项目详情',
  '/star-detail': '岚汐详情',
  '/star-network': '岚汐网络',
  '/system': '成长档案',
  '/system/settings': '成长设置',
  '/tasks/detail': '云任务详情',
  '/tasks/new': '新建云任务',
  '/wechat-records/detail': '微信聊天记录详情',
  '/workout/clip': '训练片段',
  '/workout/editor': '训练编辑',
  '/workout/play': '训练播放',
  'detail:file': '文件预览',
  'detail:image': '图片预览',
}

const PAGE_VISIT_LABELS: Record<string, string> = {
  ...Object.fromEntries(
    ASSISTANT_PAGES.filter(({ href }) => !/[?#]/.test(href)).map(({ href, label }) => [href, label]),
  ),
  ...OWN_LABELS,
}

/** Pages that are also a segment of another page. Their visits are counted for that segment. */
const PAGE_VISIT_ALIASES: Record<string, string> = {
  '/checkin': '/goals:habits',
  '/diaries': '/notes:diary',
  '/drive': '/notes:assets',
  '/p/finance': '/notes:finance',
  '/scheduled-tasks': '/goals:tasks-scheduled',
  '/p/habits': '/goals:habits',
  '/tasks': '/goals:tasks-cloud',
  '/todos': '/goals:todos',
}

/** These pages record the visits of each of their segments themselves. */
const SEGMENTED_PAGE_VISIT_ROUTES = [
  '/notes',
  '/goals',
  '/profile/graph',
  '/custom',
  '/assistant-settings',
  '/drive',
  '/project-conversation',
  '/p/skill-packs',
]

const has = (record: Record<string, string>, key: string): boolean => Object.prototype.hasOwnProperty.call(record, key)

export const getPageVisitLabel = (key: string): string | undefined =>
  has(PAGE_VISIT_LABELS, key) ? PAGE_VISIT_LABELS[key] : undefined

export const listPageVisitKeys = (): string[] =>
  Object.keys(PAGE_VISIT_LABELS).filter((key) => !has(PAGE_VISIT_ALIASES, key))

/**
 * The key under which a visit of this route is counted. Undefined if it isn't counted, or if the page itself counts the
 * visits of its segments.
 */
export function resolvePageVisitRoute(address: string): string | undefined {
  const route = normalizeRoutePath(address)
  if (SEGMENTED_PAGE_VISIT_ROUTES.includes(route)) return undefined
  if (has(PAGE_VISIT_ALIASES, route)) return PAGE_VISIT_ALIASES[route]
  return has(PAGE_VISIT_LABELS, route) ? route : undefined
}
