/** What one can talk about in a call, and where each leads. */
import { answerTo } from '../assistant/answerTo.ts'
import { WEEKLY_JOTTINGS } from '../chat/approvals.ts'
import { propose } from '../proposals/proposals.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { Fields } from '../storage/RecordStore.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

interface ToolOutcome {
  card?: Fields
  approvalId?: string
  /** Set when it has failed. */
  error?: string
}

export interface Talk {
  world: World
  userId: string
  /** Of this call. */
  id: string
  sessionId: string | null
  /** How many turns there were before. */
  turn: number
  say: (text: string) => Promise<void>
  runTool: (name: string, work: () => ToolOutcome) => Promise<void>
}

interface Subject {
  /** The sentence that is "heard" when a test gives none. */
  heard: string
  about: RegExp
  answer: (talk: Talk, about: RegExpExecArray) => Promise<void>
  /** The call ends with it. */
  isGoodbye?: true
}

const PALETTES: [name: RegExp, palette: string][] = [
  [/绿|森林/, 'forest'],
  [/白|浅|亮/, 'light'],
  [/红/, 'crimson'],
  [/粉/, 'rose'],
  [/黄|暖/, 'amber'],
]

const SUBJECTS: Subject[] = [
  {
    heard: '今天傍晚的风很舒服，我绕远路走回了家。',
    about: /傍晚的风/,
    answer: ({ say }) => say('真好，这样的风一年没有几天。路上看到了什么？'),
  },
  {
    heard: '帮我记一下，今天买回程的车票。',
    about: /(?:记一下|提醒我)[，,]?(?:今天)?([^。]+)/,
    async answer({ world, userId, say, runTool }, [, title]) {
      await runTool('create_todo', () => {
        const date = userClock(world, userId).day()
        const todo = todosOf(world).insert(userId, newTodo({ title, date }, null))
        return { card: { type: 'todo', anchorDate: date, todos: [todo] } }
      })
      await say('好，放在今天了。')
    },
  },
  {
    heard: '换一个绿色的主题吧。',
    about: /主题/,
    async answer({ world, userId, say, runTool }, { input }) {
      await runTool('apply_app_theme', () => {
        const palette = PALETTES.find(([name]) => name.test(input))?.[1] ?? 'purple'
        const appearance = ownRecord<{ theme: Fields | null }>(world, 'appearance', { theme: null })
        const { theme } = appearance.read(userId)
        appearance.change(userId, { theme: { ...theme, palette, customThemeId: null } })
        return {}
      })
      await say('换好了，挂了电话就能看到。')
    },
  },
  {
    heard: '以后每周日晚上，帮我整理一周的随记。',
    about: /每周/,
    async answer({ world, userId, id, sessionId, say, runTool }) {
      await runTool('create_schedule_task', () => {
        const operations = [WEEKLY_JOTTINGS]
        return { approvalId: propose(world, userId, { jobId: `assistant:voice:${id}`, sessionId, operations }).id }
      })
      await say('要你点一下头，我才会动手。')
    },
  },
  {
    heard: '看看明天会不会下雨。',
    about: /下雨|天气/,
    async answer({ say, runTool }) {
      await runTool('get_weather', () => ({ error: '天气服务没有回应' }))
      await say('天气这会儿查不到，晚点再试试。')
    },
  },
  {
    heard: '先这样，再见。',
    about: /再见|拜拜|挂了/,
    answer: ({ say }) => say('好，再见。'),
    isGoodbye: true,
  },
]

/** No speech is recognised here: the sentences come one after the other. */
export const nextHeard = (turn: number): string => SUBJECTS[turn % SUBJECTS.length]!.heard

/** Whether the call ends with the answer. */
export async function answerAloud(talk: Talk, heard: string): Promise<boolean> {
  for (const { about, answer, isGoodbye = false } of SUBJECTS) {
    const found = about.exec(heard)
    if (!found) continue
    await answer(talk, found)
    return isGoodbye
  }
  await talk.say(answerTo(heard, talk.turn).text)
  return false
}
