export interface BuiltinTheme {
  id: BuiltinThemeId
  name: string
  description: string
  emoji: string
  /** Primary colour, second colour, surface, page background (also of the phone's status bar). */
  colors: [string, string, string, string]
}

export const BUILTIN_THEME_IDS = ['light', 'purple', 'dark', 'graphite', 'amber', 'forest', 'crimson', 'rose'] as const

export type BuiltinThemeId = (typeof BUILTIN_THEME_IDS)[number]

export const DEFAULT_THEME_ID: BuiltinThemeId = 'purple'

export const isBuiltinThemeId = (id: unknown): id is BuiltinThemeId =>
  (BUILTIN_THEME_IDS as readonly unknown[]).includes(id)

export const BUILTIN_THEMES: readonly BuiltinTheme[] = [
  {
    id: 'light',
    name: '浅色',
    description: '清新明亮的白色基调',
    emoji: '☀️',
    colors: ['#19191C', '#19191C', '#F5F5F7', '#F4F5F7'],
  },
  {
    id: 'purple',
    name: '烟紫',
    description: '梦幻的紫色主题',
    emoji: '💜',
    colors: ['#A78BFA', '#C4B5FD', '#282432', '#111019'],
  },
  {
    id: 'dark',
    name: '暗黑',
    description: '专业的暗黑模式',
    emoji: '🌙',
    colors: ['#70A9F7', '#93BDF8', '#262626', '#0A0A0A'],
  },
  {
    id: 'graphite',
    name: '石墨',
    description: '中性灰阶的暗色主题',
    emoji: '🌑',
    colors: ['#E5E5E5', '#A1A1A1', '#262626', '#0A0A0A'],
  },
  {
    id: 'amber',
    name: '琥珀',
    description: '温暖的金色暗黑风格',
    emoji: '🔥',
    colors: ['#E5A663', '#252A34', '#252A34', '#0B0D11'],
  },
  {
    id: 'forest',
    name: '森林',
    description: '柔和自然的鼠尾草绿',
    emoji: '🌿',
    colors: ['#A0C9AD', '#87BFA6', '#24352B', '#0E1410'],
  },
  {
    id: 'crimson',
    name: '赤红',
    description: '沉稳的酒红色主题',
    emoji: '❤️',
    colors: ['#E49BB3', '#EDB5C9', '#38232E', '#180E13'],
  },
  {
    id: 'rose',
    name: '马卡龙',
    description: '深底浅粉的柔和夜间风格',
    emoji: '🌸',
    colors: ['#FFB7C5', '#F9A8D4', '#382B32', '#1A1214'],
  },
]
