import { listDiaries } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import type { World } from '../World.ts'
import type { Job } from './jobs.ts'

const MAX_SHOWN = 3

const INSTRUCTIONS = `从用户的日记里找值得设为目标的事：反复提起的，或者想做还没做的。最多三件，已有的目标不算。
每件写明目标叫什么，是哪几天的哪句话让你这样想，第一步做什么。只说日记里有的；找不到就直说。`

/** Suggests goals worth setting, from the user's diaries. Without a model it suggests the most frequent tags. */
export async function findGoalThemes(world: World, { userId, course }: Job, stopped: AbortSignal): Promise<string> {
  if (!course?.permissions.privacy.diaries) return '任务权限里关闭了「日记」，所以没有翻看。'
  const diaries = listDiaries(world, userId)
  const known = listGoals(world, userId).map(({ title }) => title)
  if (world.model && diaries.length) {
    const material = diaries.map(({ date, content }) => `${date.slice(0, 10)}：${content}`).join('\n\n')
    const requests = `找出值得设为目标的事。已有的目标：${known.join('、') || '还没有'}`
    return world.model.write({ instructions: INSTRUCTIONS, requests, material }, stopped)
  }
  const counts = new Map<string, number>()
  for (const tag of diaries.flatMap(({ tags }) => tags)) counts.set(tag, (counts.get(tag) ?? 0) + 1)
  const themes = [...counts]
    .filter(([tag]) => !known.some((title) => title.includes(tag)))
    .sort((one, other) => other[1] - one[1])
    .map(([tag, count]) => `「${tag}」出现了 ${count} 次，可以为它设一个目标`)
  return themes.slice(0, MAX_SHOWN).join('\n') || '日记里还没有反复出现的主题，多写几天再来看看'
}
