import { SKILLS_FEATURE_ENABLED, SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'

export interface ProfileMenuItem {
  label: string
  description: string
  path: string
  /** The entry's icon, by default the page's own. */
  icon?: BrandIcon
}

const SECURITY = { label: '账号安全', description: '修改用户名和密码', path: '/profile/security' }
const RINGTONE = { label: '提醒设置', description: '倒计时铃声、振动和通知提醒', path: '/profile/ringtone' }
const PLATFORM = { label: '多端同步', description: 'Android App 扫码下载，数据实时同步', path: '/profile/platform' }
const THEME = { label: '主题与排版', description: '配色主题、字体大小与 Markdown 阅读模板', path: '/profile/theme' }
const NAV_LAYOUT = {
  label: '导航与标签',
  description: '调整底部标签与二级标签的顺序、显隐',
  path: '/profile/nav-layout',
}
const TRASH = { label: '回收站', description: '恢复或永久删除日记', path: '/trash' }
const EXPORT = { label: '导出数据', description: '导出日记、随记、目标与聊天（ZIP）', path: '/profile/export' }

export const PROFILE_MENU_ITEMS: readonly ProfileMenuItem[] = [
  { label: '邀请好友', description: '分享给好友，双方得积分', path: '/invite' },
  { label: '管家设置', description: 'AI管家的个性化配置', path: '/assistant-settings' },
  { label: '任务权限', description: '云任务默认出网与数据访问范围', path: '/profile/task-permissions' },
  { label: '灵魂档案', description: '管家与你的画像，让回复更懂你', path: '/profile/soul' },
  PLATFORM,
  { label: '健康数据', description: '绑定小米手环，同步步数/心率/睡眠/运动', path: '/health' },
  THEME,
  NAV_LAYOUT,
  SECURITY,
  RINGTONE,
  { label: '意见反馈', description: '反馈问题或建议，帮助我们改进', path: '/profile/feedback' },
]

export const PROFILE_MORE_ITEMS: readonly ProfileMenuItem[] = [
  { label: '消息卡片图鉴', description: '看看聊天里能出现的各种卡片', path: '/message-cards' },
  ...(SKILLS_FEATURE_ENABLED ? [{ label: '技能', description: '成长值解锁的功能图鉴', path: '/skills' }] : []),
  TRASH,
  EXPORT,
]

/** More links on the profile page. On phones, most of these pages are linked nowhere else. */
export const PROFILE_PAGE_ITEMS: readonly ProfileMenuItem[] = [
  ...(SYSTEM_FEATURE_ENABLED ? [{ label: '系统', description: '境界、任务与奖励池', path: '/system' }] : []),
  { label: '今日领取', description: '每天打卡，领存储与积分', path: '/checkin' },
  { label: '积分记录', description: '余额与每一笔明细', path: '/membership/credits' },
  { label: '探索岚汐', description: '所有岚汐在一张星图上', path: '/explore-stars' },
  { label: '插件管理', description: '选择要用的功能与连接', path: '/profile/plugins' },
]

/** The entries of "更多设置". Some of them are also on the profile page. */
export const MORE_SETTINGS_ITEMS: readonly ProfileMenuItem[] = [
  { label: '个人信息', description: '查看和编辑个人资料', path: '/profile/info' },
  SECURITY,
  RINGTONE,
  { label: '语音播报', description: '切换 AI 朗读音色和语速', path: '/profile/voice-settings' },
  PLATFORM,
  THEME,
  NAV_LAYOUT,
  TRASH,
  { label: '存储与缓存', description: '查看占用 · 清理缓存', path: '/profile/storage' },
  EXPORT,
]
