/** The pages that the assistant and the search can suggest, with their keywords. */
const PAGES: readonly [href: string, label: string, location: string, keywords: string][] = [
  [
    '/p/mcp-server',
    '岚汐记 MCP',
    '应用连接 → 岚汐记 MCP',
    'mcp、mcp页面、mcp入口、mcp server、mcp服务端、API Key、Codex接入、对外MCP',
  ],
  ['/p/mcp', '自定义 MCP', '应用连接 → 自定义 MCP', 'mcp、mcp页面、mcp入口、外部MCP、接入MCP服务器、给管家接MCP'],
  ['/app-connections', '应用连接', '助理 → 应用连接', '连接器、外部应用'],
  [
    '/profile/security#password',
    '修改登录密码',
    '我的 → 账号安全 → 密码',
    '改密码、修改密码、更改密码、设置密码、登录密码',
  ],
  ['/profile/security', '账号安全', '我的 → 账号安全', '账户安全、绑定手机、绑定微信、注销账号、删除账户'],
  ['/profile', '我的', '我的', '个人中心'],
  ['/profile/info', '个人信息', '我的 → 个人信息', '头像、昵称、修改资料'],
  ['/profile/soul', '灵魂档案', '我的 → 灵魂档案', '个人档案'],
  ['/profile/theme', '主题与排版', '我的 → 主题与排版', '主题、换皮肤、外观、字体、排版'],
  ['/profile/nav-layout', '导航与标签', '我的 → 导航与标签', '导航设置、底栏、标签顺序'],
  ['/profile/ringtone', '提醒设置', '我的 → 提醒设置', '铃声、通知'],
  ['/profile/voice-settings', '语音播报', '我的 → 语音播报', '播报设置、朗读设置'],
  ['/profile/storage', '存储与缓存', '我的 → 存储与缓存', '清缓存、存储空间'],
  ['/profile/platform', '多端同步', '我的 → 多端同步', '设备同步'],
  ['/profile/export', '导出数据', '我的 → 导出数据', '导出、备份'],
  ['/profile/task-permissions', '任务权限', '我的 → 任务权限', '任务授权'],
  ['/profile/feedback', '意见反馈', '我的 → 意见反馈', '反馈问题、提建议'],
  ['/assistant-settings', '管家设置', '我的 → 管家设置', '助理设置、回复风格、管家名字'],
  ['/search', '全局搜索', '搜索', '统一搜索、站内搜索'],
  ['/notes?seg=timeline', '随记', '记忆 → 随记', '时间线、碎片记录'],
  ['/notes?seg=diary', '日记', '记忆 → 日记', '日记列表'],
  ['/notes?seg=assets', '网盘', '记忆 → 网盘', '文件管理、资料库'],
  ['/album', '相册', '记忆 → 网盘 → 相册', '照片、图库'],
  ['/trash', '回收站', '回收站', '恢复删除'],
  ['/wechat-records', '微信聊天记录', '微信聊天记录', '导入微信聊天、微信记录'],
  ['/daily-digest', '每日精选', '每日精选', '资讯订阅'],
  ['/audio', '音频文件', '记忆 → 网盘 → 音频文件', '音频库、音乐库'],
  ['/pages', '我的网页', '我的网页', '网页发布、已保存网页'],
  ['/map', '足迹地图', '记忆 → 网盘 → 足迹地图', '足迹、地图'],
  ['/goals?seg=tasks&taskview=all', '任务', '行动 → 任务', '任务列表'],
  ['/goals?seg=tasks&taskview=cloud', '云任务', '行动 → 任务 → 云任务', '后台任务'],
  ['/goals?seg=tasks&taskview=projects', '工作区', '行动 → 任务 → 工作区', '项目任务、项目列表'],
  ['/goals?seg=tasks&taskview=scheduled', '定时任务', '行动 → 任务 → 定时', '定时、周期任务'],
  ['/goals?seg=todos', '待办', '行动 → 待办', '待办清单、待办事项'],
  ['/goals?seg=goals', '目标', '行动 → 目标', '目标清单、个人目标'],
  ['/checkin', '习惯打卡', '行动 → 打卡', '补卡、习惯'],
  ['/focus', '专注计时', '行动 → 专注', '番茄钟、专注模式'],
  ['/p/finance', '记账', '记忆 → 记账', '账单、收支统计'],
  ['/cloud-pc', '云电脑', '行动 → 工作区 → 云电脑', '开通云电脑、释放云电脑'],
  ['/profile/graph?seg=domain', '星域', '星图 → 星域', '星图、成长星域'],
  ['/profile/graph?seg=track', '星轨', '星图 → 星轨', '里程碑'],
  ['/profile/graph?seg=insight', '星图洞察', '星图 → 洞察', '洞察、成长洞察'],
  ['/groups', '群组', '助理 → 群组', '群聊、我的群'],
  ['/skills', '技能', '技能', '我的技能、安装技能'],
  ['/health', '健康', '健康', '绑定小米手环、健康同步'],
  ['/workout', '训练', '训练', '跟练、训练课程'],
  ['/mindfulness', '正念冥想', '正念冥想', '呼吸练习'],
  ['/assessment', '心理测评', '心理测评', '心理测试'],
  ['/system/rewards', '奖励', '奖励', '兑换奖励'],
  ['/custom', 'zu工作台', 'zu', 'zu、自定义工作台'],
]

export interface AssistantPage {
  readonly href: string
  readonly label: string
  readonly location: string
}

export const ASSISTANT_PAGES: readonly AssistantPage[] = Object.freeze(
  PAGES.map(([href, label, location]) => Object.freeze({ href, label, location })),
)

const normalize = (text: string): string =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[\p{P}\s]/gu, '')

const SEARCH_TERMS = PAGES.map(([, label, , keywords]) => [label, ...keywords.split('、')].map(normalize))

/** These words are too common: they only match if they are the whole question. */
const ONLY_WHOLE = ['mcp', '我的']

const score = (query: string, term: string): number => {
  if (term === query) return 1000
  return !ONLY_WHOLE.includes(term) && query.includes(term) ? 100 + term.length : 0
}

/** Finds at most three pages for a question, best match first. */
export function findAssistantPages(question: unknown): AssistantPage[] {
  if (typeof question !== 'string' || question.length > 120) return []
  const query = normalize(question)
  if (!query) return []
  const hits = ASSISTANT_PAGES.map((page, row) => ({
    page,
    score: Math.max(...SEARCH_TERMS[row]!.map((term) => score(query, term))),
  }))
    .filter((hit) => hit.score > 0)
    .sort((a, b) => b.score - a.score)
  const exact = hits.filter((hit) => hit.score === 1000)
  return (exact.length ? exact : hits).slice(0, 3).map(({ page }) => page)
}

export function resolveAssistantPage(address: string): AssistantPage | undefined {
  const href = address.replace(/\/(?=[?#]|$)/, '')
  return ASSISTANT_PAGES.find((page) => page.href === href)
}
