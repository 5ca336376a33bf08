/** The icons that a theme may replace with pictures of its own, by the key that the theme uses. */
export const BRAND_ICON_NAMES = {
  assistant: 'VelmorineAssistant',
  memory: 'VelmorineMemory',
  action: 'VelmorineAction',
  constellation: 'VelmorineConstellation',
  note: 'VelmorineNote',
  diary: 'VelmorineDiary',
  profile: 'VelmorineProfile',
  insight: 'VelmorineInsight',
  track: 'VelmorineTrack',
  todo: 'VelmorineTodo',
  task: 'VelmorineTask',
  goal: 'VelmorineGoal',
  project: 'VelmorineProject',
  drive: 'VelmorineDrive',
  connection: 'VelmorineConnection',
  group: 'VelmorineGroup',
  skill: 'VelmorineSkill',
  system: 'VelmorineSystem',
  focus: 'VelmorineFocus',
  map: 'VelmorineMap',
  health: 'VelmorineHealth',
  workout: 'VelmorineWorkout',
  calm: 'VelmorineCalm',
  theme: 'VelmorineTheme',
  notification: 'VelmorineNotification',
  privacy: 'VelmorinePrivacy',
  voice: 'VelmorineVoice',
  settings: 'VelmorineSettings',
  finance: 'VelmorineFinance',
  habit: 'VelmorineHabit',
} as const

export type BrandIconKey = keyof typeof BRAND_ICON_NAMES

const keysByName = new Map(Object.entries(BRAND_ICON_NAMES).map(([key, name]) => [name as string, key as BrandIconKey]))

/** Undefined for icons that a theme can't replace. */
export const brandIconThemeKey = (iconName: string): BrandIconKey | undefined => keysByName.get(iconName)
