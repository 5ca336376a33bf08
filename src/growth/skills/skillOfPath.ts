import { pluginSkillRoutes } from '@/plugins/core/findPlugins'

const SKILL_ROUTES = [
  ['/daily-digest', 'digest'],
  ['/scheduled-tasks', 'scheduled-tasks'],
  ['/profile/graph', 'graph'],
  ['/map', 'map'],
  ['/workout', 'workout'],
  ['/health', 'health'],
  ['/mindfulness', 'mindfulness'],
] as const

/** Shared courses can be opened by people without an account. */
const OPEN_TO_ALL = ['/workout/share']

export function skillOfPath(path: string): string | undefined {
  const page = path.replace(/\/$/, '') || '/'
  const isBelow = (prefix: string) => page === prefix || page.startsWith(`${prefix}/`)
  if (OPEN_TO_ALL.some(isBelow)) return undefined
  const ofPlugin = pluginSkillRoutes().find(({ prefix }) => isBelow(prefix))
  return ofPlugin?.skillId ?? SKILL_ROUTES.find(([prefix]) => isBelow(prefix))?.[1]
}
