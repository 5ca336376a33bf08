/** What one can talk about in a call, and where each leads. */
import { z } from 'zod'
import { Refusal } from '../answers.ts'
import { answerTo } from '../assistant/answerTo.ts'
import { isInDanger } from '../assistant/danger.ts'
import { WEEKLY_JOTTINGS } from '../chat/approvals.ts'
import { applyTheme } from '../tools/lookTools.ts'
import { proposeSchedule } from '../tools/scheduleTools.ts'
import { createTodo } from '../tools/todoTools.ts'
import { tool, type Tool } from '../tools/Tool.ts'
import { themeIn } from '../wishes/ways/manners.ts'

export interface Talk {
  /** What was said before, the latest first. */
  answers: readonly string[]
  say: (text: string) => Promise<void>
  runTool: (used: Tool, input: unknown) => Promise<void>
}

interface Subject {
  /** The sentence that is "heard" when a test gives none. */
  heard: string
  about: RegExp
  answer: (talk: Talk, about: RegExpExecArray) => Promise<void>
  /** The call ends with it. */
  isGoodbye?: true
}

const lookUpWeather = tool({
  name: 'get_weather',
  about: '查天气',
  input: z.object({}),
  run() {
    throw new Refusal(503, '天气服务没有回应', 'WEATHER_AWAY')
  },
})

const SUBJECTS: Subject[] = [
  {
    heard: '今天傍晚的风很舒服，我绕远路走回了家。',
    about: /傍晚的风/,
    answer: ({ say }) => say('真好，这样的风一年没有几天。路上看到了什么？'),
  },
  {
    heard: '帮我记一下，今天买回程的车票。',
    about: /(?:记一下|提醒我)[，,]?(?:今天)?([^。]+)/,
    async answer({ say, runTool }, [, title]) {
      await runTool(createTodo, { title })
      await say('好，放在今天了。')
    },
  },
  {
    heard: '换一个绿色的主题吧。',
    about: /主题/,
    async answer({ say, runTool }, { input }) {
      await runTool(applyTheme, { theme: themeIn(input) ?? 'purple' })
      await say('换好了，挂了电话就能看到。')
    },
  },
  {
    heard: '以后每周日晚上，帮我整理一周的随记。',
    about: /每周/,
    async answer({ say, runTool }) {
      await runTool(proposeSchedule, WEEKLY_JOTTINGS.payload)
      await say('要你点一下头，我才会动手。')
    },
  },
  {
    heard: '看看明天会不会下雨。',
    about: /下雨|天气/,
    async answer({ say, runTool }) {
      await runTool(lookUpWeather, {})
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
  for (const { about, answer, isGoodbye = false } of isInDanger(heard) ? [] : SUBJECTS) {
    const found = about.exec(heard)
    if (!found) continue
    await answer(talk, found)
    return isGoodbye
  }
  await talk.say(answerTo(heard, talk.answers).said)
  return false
}
