/** Starts a cloud task that does the research for a todo, such as 对比三家保险. */
import { quoted } from '../assistant/wording.ts'
import { createTask, jobsOf } from '../cloudtasks/jobs.ts'
import { permissionsOf } from '../cloudtasks/permissions.ts'
import { knownClientIds } from '../resources/collection.ts'
import { openTodos } from '../todos/openTodos.ts'
import { dayAfter, dayText } from '../userClock.ts'
import type { RoutineRun } from './dailyRoutines.ts'

const DAYS = 3
const FINDING_OUT = /调研|对比|比较|研究(?![生所院])|攻略|查(?:资料|一?查|一?下)/

export function startResearch({ world, userId, day }: RoutineRun): boolean {
  const begun = knownClientIds(jobsOf(world), userId)
  const todo = openTodos(world, userId).find(
    ({ id, title, date }) =>
      date >= day && date <= dayAfter(day, DAYS) && FINDING_OUT.test(title) && !begun.has(`research:${id}`),
  )
  if (!todo) return false
  const { id, title, date } = todo
  const { privacy, ...permissions } = permissionsOf(world, userId)
  const closed = Object.fromEntries(Object.keys(privacy).map((scope) => [scope, false])) as typeof privacy
  createTask(world, userId, {
    title: `研究${quoted(title)}`,
    prompt: `为${dayText(date)}的待办${quoted(title)}查公开资料，写一份研究稿。`,
    permissions: { ...permissions, privacy: closed },
    clientId: `research:${id}`,
  })
  return true
}
