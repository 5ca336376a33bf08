import { SYSTEM_FEATURE_ENABLED } from './featureFlags'
import { normalizeRoutePath } from './routePath'

export interface SettingsNavItem {
  path: string
  label: string
  /** Hides the link in wide windows, where the settings navigation lists most of what this page contains. */
  desktopHidden?: boolean
}

export interface SettingsNavGroup {
  id: string
  label: string
  items: readonly SettingsNavItem[]
}

/** The groups of the settings centre, in their order. */
export const SETTINGS_NAV_GROUPS: readonly SettingsNavGroup[] = [
  {
    id: 'account-profile',
    label: '账号与资料',
    items: [
      { path: '/profile', label: '个人中心' },
      { path: '/profile/info', label: '个人信息' },
      { path: '/profile/soul', label: '灵魂档案' },
    ],
  },
  {
    id: 'account-security',
    label: '账号与安全',
    items: [
      { path: '/profile/security', label: '账号安全' },
      { path: '/profile/deletion', label: '注销账号' },
      { path: '/profile/task-permissions', label: '任务权限' },
    ],
  },
  {
    id: 'appearance',
    label: '外观与排版',
    items: [
      { path: '/profile/theme', label: '主题与排版' },
      { path: '/profile/nav-layout', label: '导航与标签' },
    ],
  },
  {
    id: 'sound-notifications',
    label: '声音与通知',
    items: [
      { path: '/profile/ringtone', label: '提醒设置' },
      { path: '/profile/voice-settings', label: '语音播报' },
    ],
  },
  {
    id: 'data-storage',
    label: '数据与存储',
    items: [
      { path: '/profile/storage', label: '存储与缓存' },
      { path: '/profile/export', label: '导出数据' },
      { path: '/profile/platform', label: '多端同步' },
    ],
  },
  {
    id: 'feedback-about',
    label: '反馈与关于',
    items: [
      { path: '/profile/feedback', label: '意见反馈' },
      { path: '/profile/more-settings', label: '更多设置', desktopHidden: true },
    ],
  },
]

/** Links at the bottom of the settings navigation, below the groups. */
export const SETTINGS_EXTRA_LINKS: readonly SettingsNavItem[] = [
  { path: '/assistant-settings', label: '管家设置' },
  { path: '/assistant-settings/companion-motions', label: '角色动作预览' },
  ...(SYSTEM_FEATURE_ENABLED ? [{ path: '/system/settings', label: '世界观设置' }] : []),
]

export const SETTINGS_PAGES: readonly SettingsNavItem[] = [
  ...SETTINGS_NAV_GROUPS.flatMap(({ items }) => items),
  ...SETTINGS_EXTRA_LINKS,
]

export const normalizeSettingsPath = (path: string | null | undefined): string =>
  normalizeRoutePath(path?.replace(/[?#].*$/, ''))

export const isSettingsCenterPath = (path: string | null | undefined): boolean =>
  SETTINGS_PAGES.some((page) => page.path === normalizeSettingsPath(path))

/** Paths below a settings page that are not settings themselves. */
const SETTINGS_EXCLUDED_PATHS = ['/profile/graph', '/profile/security/wechat-callback']

export function findSettingsGroup(path: string | null | undefined): SettingsNavGroup | null {
  const wanted = normalizeSettingsPath(path)
  if (SETTINGS_EXCLUDED_PATHS.some((excluded) => wanted === excluded || wanted.startsWith(`${excluded}/`))) return null
  return SETTINGS_NAV_GROUPS.find(({ items }) => items.some((item) => item.path === wanted)) ?? null
}
