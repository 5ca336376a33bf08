import { ALL_NAV_LEAVES } from './navTree'
import { getPageVisitLabel } from './pageVisitLabels'
import { normalizeRoutePath } from './routePath'
import { SETTINGS_PAGES } from './settingsPages'

/** Names of pages, for lists in which the user chooses a page. */
export const PAGE_TITLES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(SETTINGS_PAGES.map(({ path, label }) => [path, label])),
  '/custom': 'zu工作台',
  '/custom/edit': '对话设计工作台',
  '/notes': '记忆',
  '/goals': '行动',
  '/profile/graph': '星图',
  '/notes/stream': '随记详情',
  '/search': '全局搜索',
  '/daily-digest': '每日精选',
  '/call/records': '通话记录',
  '/trash': '回收站',
  '/wechat-records': '微信记录',
  '/wechat-records/detail': '微信记录详情',
  '/group-chat': '群聊',
  '/groups/join': '邀请码加入群组',
  '/diaries': '日记列表',
  '/diary-detail': '日记详情',
  '/goal-detail': '目标详情',
  '/create-goal': '新建目标',
  '/create-diary': '新建日记',
  '/todos': '待办',
  '/tasks': 'AI 任务',
  '/tasks/detail': '任务会话',
  '/tasks/new': '交给 AI',
  '/scheduled-tasks': '定时任务',
  '/project-detail': '项目详情',
  '/project-conversation': '项目会话',
  '/focus': '专注',
  '/checkin': '今日领取',
  '/membership/credits': '积分记录',
  '/message-cards': '消息卡片图鉴',
  '/profile/plugins': '插件管理',
  '/system/rewards': '奖励池',
  '/system/settings': '世界观设置',
  '/assistant-settings': '管家设置',
  '/assistant-settings/companion-motions': '角色动作预览',
  '/star-detail': '岚汐详情',
  '/star-network': '岚汐网络',
  '/explore-stars': '探索岚汐',
  '/assessment': '心理测评',
  '/album': '相册',
  '/audio': '音频库',
  '/pages/list': '网页列表',
  '/p/habits': '习惯打卡',
  '/p/skill-packs': '我的技能',
  '/workout/play': '训练播放',
  '/workout/editor': '训练编排',
  '/workout/clip': '训练裁剪',
  '/drive': '网盘',
  '/audio-player': '音频播放器',
  '/pages': '网页阅读',
  '/browser': '浏览器',
  '/image-search': '图片搜索',
  '/private': '隐私空间',
  '/call': '语音通话',
}

/** The title of any page. If `PAGE_TITLES` has none, the name in the navigation or in the visit statistics is used. */
export function pageTitle(path: string): string {
  const route = normalizeRoutePath(path)
  const leaf = ALL_NAV_LEAVES.find(({ href }) => href === route)
  return PAGE_TITLES[route] ?? leaf?.label ?? getPageVisitLabel(route) ?? '岚汐记'
}
