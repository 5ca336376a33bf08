import type { NavBlockId } from '@/core/pages/navTree'
import {
  VelmorineAction,
  VelmorineAssistant,
  VelmorineCalm,
  VelmorineCloudPc,
  VelmorineConnection,
  VelmorineConstellation,
  VelmorineDiary,
  VelmorineDrive,
  VelmorineFinance,
  VelmorineGoal,
  VelmorineGroup,
  VelmorineHabit,
  VelmorineHealth,
  VelmorineInsight,
  VelmorineMap,
  VelmorineMemory,
  VelmorineNote,
  VelmorineProject,
  VelmorineSkill,
  VelmorineSystem,
  VelmorineTask,
  VelmorineTodo,
  VelmorineTrack,
  VelmorineWorkout,
  VelmorineWorkspace,
} from '@/ui/icons/brandIcons'
import type { BrandIcon } from '@/ui/icons/createBrandIcon'

/** The icon of each area, the same in the sidebar, the tab bar and the command palette. */
export const NAV_BLOCK_ICONS: Record<NavBlockId, BrandIcon> = {
  assistant: VelmorineAssistant,
  memory: VelmorineMemory,
  goals: VelmorineAction,
  star: VelmorineConstellation,
  custom: VelmorineWorkspace,
}

const LEAF_ICONS: Partial<Record<string, BrandIcon>> = {
  home: VelmorineAssistant,
  groups: VelmorineGroup,
  connections: VelmorineConnection,
  timeline: VelmorineNote,
  diary: VelmorineDiary,
  assets: VelmorineDrive,
  finance: VelmorineFinance,
  'ai-memory': VelmorineMemory,
  footprint: VelmorineMap,
  health: VelmorineHealth,
  tasks: VelmorineTask,
  projects: VelmorineProject,
  todos: VelmorineTodo,
  goals: VelmorineGoal,
  habits: VelmorineHabit,
  'cloud-pc': VelmorineCloudPc,
  'project-task-new': VelmorineTask,
  workout: VelmorineWorkout,
  mindfulness: VelmorineCalm,
  domain: VelmorineConstellation,
  track: VelmorineTrack,
  insight: VelmorineInsight,
  skills: VelmorineSkill,
  system: VelmorineSystem,
  workspace: VelmorineWorkspace,
}

export const navLeafIcon = (id: string): BrandIcon => LEAF_ICONS[id] ?? VelmorineWorkspace
