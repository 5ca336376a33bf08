import { listDiaries } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import type { World } from '../World.ts'
import type { Job } from './jobs.ts'

const MOST_SHOWN = 3

/** Goals worth setting: what the user wrote of most, in the words of the diaries' tags. */
export function findGoalThemes(world: World, { userId, course }: Job): string {
  if (!course?.permissions.privacy.diaries) return '任务权限里关闭了「日记」，所以没有翻看。'
  const counts = new Map<string, number>()
  for (const tag of listDiaries(world, userId).flatMap(({ tags }) => tags)) counts.set(tag, (counts.get(tag) ?? 0) + 1)
  const known = listGoals(world, userId).map(({ title }) => title)
  const themes = [...counts]
    .filter(([tag]) => !known.some((title) => title.includes(tag)))
    .sort((one, other) => other[1] - one[1])
    .map(([tag, count]) => `「${tag}」出现了 ${count} 次，可以为它设一个目标`)
  return themes.slice(0, MOST_SHOWN).join('\n') || '日记里还没有反复出现的主题，多写几天再来看看'
}
