/*
 * Maps the icon names used in manifests to the app's own icons, so that manifests stay plain data.
 * An unknown name gives null and the caller decides what happens: `PluginIcon` shows the
 * connection icon instead, while `PluginSwitchesHost` leaves the entry out of the sidebar.
 */
import {
  VelmorineCalm,
  VelmorineConnection,
  VelmorineConstellation,
  VelmorineDrive,
  VelmorineFeedback,
  VelmorineFinance,
  VelmorineFocus,
  VelmorineGoal,
  VelmorineGroup,
  VelmorineHabit,
  VelmorineHealth,
  VelmorineMap,
  VelmorineMemory,
  VelmorineNote,
  VelmorineSkill,
  VelmorineTask,
  VelmorineWhiteNoise,
  VelmorineWorkout,
} from '@/ui/icons/brandIcons'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'

/**
 * Several names may share an icon, as 'Cable' and 'Plug' do. A new name in a manifest needs a line
 * here.
 */
const ICONS = new Map<string, BrandIcon>([
  ['AudioWaveform', VelmorineWhiteNoise],
  ['BookOpen', VelmorineMemory],
  ['Cable', VelmorineConnection],
  ['CalendarCheck', VelmorineHabit],
  ['CreditCard', VelmorineFinance],
  ['Dumbbell', VelmorineWorkout],
  ['HardDrive', VelmorineDrive],
  ['HeartPulse', VelmorineHealth],
  ['Hourglass', VelmorineFocus],
  ['ListTodo', VelmorineTask],
  ['Map', VelmorineMap],
  ['MessageSquare', VelmorineFeedback],
  ['Orbit', VelmorineConstellation],
  ['PenLine', VelmorineNote],
  ['Plug', VelmorineConnection],
  ['Sparkles', VelmorineSkill],
  ['Target', VelmorineGoal],
  ['Users', VelmorineGroup],
  ['Wand2', VelmorineSkill],
  ['Wind', VelmorineCalm],
])

/** The icon for a name used in a manifest. */
export const getPluginIcon = (key: string): BrandIcon | null => ICONS.get(key) ?? null
