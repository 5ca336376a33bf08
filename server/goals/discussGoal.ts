/** A discussion between the experts of a goal. A model writes what each of them says, and what they decide together. */
import { z } from 'zod'
import { generateJson } from '../model/generateJson.ts'
import type { Goal } from '../resources/goals.ts'
import { todosOf } from '../resources/todos.ts'
import { todayPrompt } from '../userClock.ts'
import type { World } from '../World.ts'
import { inventDiscussion, membersOf } from './experts.ts'

const RESOLUTION = z.object({
  views: z.record(z.string(), z.string()),
  summary: z.string().min(1),
  advice: z.string().default(''),
  actions: z.array(z.object({ title: z.string().min(1), kr: z.coerce.string().default('') })).max(10),
})

const INSTRUCTIONS = `几位专家一起帮用户把一个目标往前推。他们各有所长，看法可以不同，说的都是这个目标眼下的事。
只回答一个 JSON，前后不要说别的：
{
  "views": {"专家的名字": "他的看法，一两句话"},
  "summary": "决议，一两句话",
  "advice": "给用户的一条建议",
  "actions": [{"title": "一件今天就能动手的事，不超过 20 字", "kr": 1}]
}
每位专家都要说话。行动两到四件，不重复已有的待办；kr 是它所属关键成果的编号。都不属于时不写 kr，这件事会成为新的关键成果。
关于用户的事只用资料里有的，不编造。伤病、用药和钱的事，请用户去问专业的人。`

const MAX_TODOS = 30

/** Describes a goal for a model: the user's texts, the key results and the todos. */
export function goalPrompt(world: World, goal: Goal): string {
  const { title, targetDate, description, why, what, how, keyResults } = goal
  const todos = todosOf(world)
    .all(goal.userId)
    .filter(({ goalId }) => goalId === goal.id)
    .sort((a, b) => a.date.localeCompare(b.date))
    .slice(-MAX_TODOS)
  const mark = (completed: boolean) => (completed ? '（已完成）' : '')
  return [
    `目标：${title}`,
    targetDate && `期限：${targetDate.slice(0, 10)}`,
    description,
    why,
    what,
    how,
    '关键成果：',
    ...keyResults.map(({ text, completed }, at) => `${at + 1}. ${text}${mark(completed)}`),
    '待办：',
    ...todos.map((todo) => `- ${todo.date} ${todo.title}${mark(todo.completed)}`),
  ]
    .filter(Boolean)
    .join('\n')
}

/** If the user has rejected a discussion, `again` contains what the experts had decided, and the user's remark. */
export async function discussGoal(world: World, goal: Goal, again?: { remark: string; resolution: object }) {
  const talk = inventDiscussion(goal)
  if (!world.model) {
    const advice = `${again ? `按你说的「${again.remark}」：` : ''}${talk.resolution.advice}`
    return { ...talk, resolution: { ...talk.resolution, advice } }
  }
  const members = membersOf(goal)
  const experts = members.map(({ name, title, description }) => `- ${name}，${title}：${description}`)
  const task = {
    instructions: `${INSTRUCTIONS}\n\n${todayPrompt(world, goal.userId)}专家：\n${experts.join('\n')}`,
    requests: again ? `按我说的重新讨论：${again.remark}` : '讨论一次。',
    draft: again && JSON.stringify(again.resolution),
    material: goalPrompt(world, goal),
  }
  const { views, actions, ...resolved } = await generateJson(world.model, task, RESOLUTION)
  const resolution = {
    ...resolved,
    // The model may copy the text of a key result from the previous discussion instead of using its number.
    actions: actions.map(({ title, kr }) => {
      const known = goal.keyResults[Number(kr) - 1] ?? goal.keyResults.find(({ text }) => text === kr)
      return { title, kr: known?.text }
    }),
    expertViews: members.flatMap(({ id, name, title }) => {
      const [, view] = Object.entries(views).find(([expert]) => expert.includes(name)) ?? []
      return view ? [{ id, name, title, view }] : []
    }),
  }
  return { ...talk, resolution }
}
