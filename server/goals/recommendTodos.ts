/** Lets a model recommend todos for today, based on the goals, the open todos and what the user has answered. */
import { z } from 'zod'
import { quoted } from '../assistant/wording.ts'
import { asText } from '../http/readRequest.ts'
import { generateJson } from '../model/generateJson.ts'
import { goalOf, type Goal } from '../resources/goals.ts'
import { todosOf } from '../resources/todos.ts'
import type { Fields } from '../storage/RecordStore.ts'
import { openTodos } from '../todos/openTodos.ts'
import { todayPrompt } from '../userClock.ts'
import type { World } from '../World.ts'
import { goalPrompt } from './discussGoal.ts'

const PROPOSED = z.object({
  todos: z
    .array(
      z.object({
        title: z.string().min(1),
        goal: z.coerce.number().catch(0),
        minutes: z.coerce.number().positive().catch(30),
      }),
    )
    .min(1)
    .max(5),
})

const INSTRUCTIONS = `推荐一到三件用户今天就能动手的待办：具体、做得完，不重复已有的。用户说了有多少时间，加起来就不超过它。
只回答一个 JSON，前后不要说别的；goal 是目标的编号，和目标无关就不写：
{"todos": [{"title": "不超过 20 字", "goal": 1, "minutes": 30}]}`

/**
 * Shorter than the minute that the app waits for the response. So the server can still respond with simple
 * recommendations when the model is too slow.
 */
const TIMEOUT_MS = 50_000

export async function recommendTodos(world: World, userId: string, goals: readonly Goal[], answers: readonly Fields[]) {
  if (!world.model) return undefined
  const stuck = answers.flatMap(({ questionId }) => todosOf(world).find(userId, asText(questionId)) ?? [])[0]
  const known = goals.map((goal, at) => `## ${at + 1}\n${goalPrompt(world, goal)}`)
  const open = openTodos(world, userId).map(({ date, title }) => `- ${date} ${title}`)
  const task = {
    instructions: `${INSTRUCTIONS}\n${todayPrompt(world, userId)}`,
    requests: [
      stuck ? `${quoted(stuck.title)}拖着没做，只推荐能让它动起来的小步骤。` : '推荐今天的待办。',
      ...answers.map(({ questionText, optionLabel }) => `${asText(questionText)}${asText(optionLabel)}`),
    ].join('\n'),
    material: [...known, '## 没做完的待办', ...open].join('\n'),
  }
  const { todos } = await generateJson(world.model, task, PROPOSED, AbortSignal.timeout(TIMEOUT_MS))
  return todos.map(({ title, goal, minutes }) => ({
    title,
    goalId: stuck ? goalOf(world, stuck)?.id : goals[goal - 1]?.id,
    estimatedSeconds: minutes * 60,
  }))
}
