/*
 * Lists the icons a theme may replace, joining each icon key to a Chinese label, a section and the
 * brand icon that stands for it. It is constant data without functions or state. The section list
 * gives the ids and headings, and the catalogue entries point to a section through the same id
 * type, so a misspelt section or key fails to compile. The compiler doesn't notice a key that is
 * absent or listed twice, so that has to be watched when an entry is added.
 */
import {
  VelmorineAction,
  VelmorineAssistant,
  VelmorineCalm,
  VelmorineConnection,
  VelmorineConstellation,
  VelmorineDiary,
  VelmorineDrive,
  VelmorineFinance,
  VelmorineFocus,
  VelmorineGoal,
  VelmorineGroup,
  VelmorineHabit,
  VelmorineHealth,
  VelmorineInsight,
  VelmorineMap,
  VelmorineMemory,
  VelmorineNote,
  VelmorineNotification,
  VelmorinePrivacy,
  VelmorineProfile,
  VelmorineProject,
  VelmorineSettings,
  VelmorineSkill,
  VelmorineSystem,
  VelmorineTask,
  VelmorineTheme,
  VelmorineTodo,
  VelmorineTrack,
  VelmorineVoice,
  VelmorineWorkout,
} from '@/ui/icons/brandIcons'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'
import type { ThemeIconKey } from './themeFormat'

/**
 * A new member needs its own row in `THEME_ICON_GROUPS` as well: the array type accepts a list
 * that lacks one of the ids.
 */
export type ThemeIconGroup = 'core' | 'work' | 'life'

/**
 * An array rather than a record keyed by id, so the sections have a fixed order: core, work, life.
 */
export const THEME_ICON_GROUPS: readonly { id: ThemeIconGroup; label: string }[] = [
  { id: 'core', label: '核心入口' },
  { id: 'work', label: '工作' },
  { id: 'life', label: '生活' },
]

export interface ThemeIconEntry {
  /**
   * Should occur once in the catalogue. With a duplicate, a lookup by `find` would return the
   * first entry and ignore the second.
   */
  key: ThemeIconKey
  label: string
  group: ThemeIconGroup
  /**
   * Holds the icon itself, not a rendered element. The capital letter lets a destructured `Icon`
   * serve directly as a JSX tag, since lower-case tags are read as HTML elements.
   */
  Icon: BrandIcon
}

/** Every icon that a theme may replace. */
export const THEME_ICON_CATALOGUE: readonly ThemeIconEntry[] = [
  { key: 'assistant', label: '助理', group: 'core', Icon: VelmorineAssistant },
  { key: 'memory', label: '记忆', group: 'core', Icon: VelmorineMemory },
  { key: 'action', label: '行动', group: 'core', Icon: VelmorineAction },
  { key: 'constellation', label: '星图', group: 'core', Icon: VelmorineConstellation },
  { key: 'note', label: '随记', group: 'core', Icon: VelmorineNote },
  { key: 'diary', label: '日记', group: 'core', Icon: VelmorineDiary },
  { key: 'profile', label: '我的', group: 'core', Icon: VelmorineProfile },
  { key: 'insight', label: '洞察', group: 'core', Icon: VelmorineInsight },
  { key: 'track', label: '星轨', group: 'core', Icon: VelmorineTrack },
  { key: 'todo', label: '待办', group: 'work', Icon: VelmorineTodo },
  { key: 'task', label: '任务', group: 'work', Icon: VelmorineTask },
  { key: 'goal', label: '目标', group: 'work', Icon: VelmorineGoal },
  { key: 'project', label: '项目', group: 'work', Icon: VelmorineProject },
  { key: 'drive', label: '网盘', group: 'work', Icon: VelmorineDrive },
  { key: 'connection', label: '连接', group: 'work', Icon: VelmorineConnection },
  { key: 'group', label: '群组', group: 'work', Icon: VelmorineGroup },
  { key: 'skill', label: '技能', group: 'work', Icon: VelmorineSkill },
  { key: 'system', label: '系统', group: 'work', Icon: VelmorineSystem },
  { key: 'focus', label: '专注', group: 'work', Icon: VelmorineFocus },
  { key: 'map', label: '足迹', group: 'life', Icon: VelmorineMap },
  { key: 'health', label: '健康', group: 'life', Icon: VelmorineHealth },
  { key: 'workout', label: '训练', group: 'life', Icon: VelmorineWorkout },
  { key: 'calm', label: '放松', group: 'life', Icon: VelmorineCalm },
  { key: 'theme', label: '主题', group: 'life', Icon: VelmorineTheme },
  { key: 'notification', label: '通知', group: 'life', Icon: VelmorineNotification },
  { key: 'privacy', label: '安全', group: 'life', Icon: VelmorinePrivacy },
  { key: 'voice', label: '语音', group: 'life', Icon: VelmorineVoice },
  { key: 'settings', label: '设置', group: 'life', Icon: VelmorineSettings },
  { key: 'finance', label: '记账', group: 'life', Icon: VelmorineFinance },
  { key: 'habit', label: '习惯', group: 'life', Icon: VelmorineHabit },
]
