/** The things that a cloud task's round waits for: answers to its questions, or a login at some site. */
import { randomUUID } from 'node:crypto'
import type { JobQuestion, JobQuestionAnswer } from '../../src/services/jobQuestions.ts'
import type { Step } from './roundPlan.ts'

export interface Wait {
  requestId: string
  kind: 'question' | 'login'
  /** How long the round waits for the user. After that it pauses. In a project, it fails. */
  patienceMs: number
  questions?: JobQuestion[]
  answers?: JobQuestionAnswer[]
  isOver?: boolean
  /** If nobody answers in time, the round doesn't pause: it goes on with assumed answers (`isAssumed`). */
  goesOn?: boolean
  isAssumed?: boolean
  /** Only if the user answered too late: the id of the new round that uses the answers. */
  nextId?: string
}

const PATIENCE_MS = 10 * 60_000

export const LOGIN_DOMAIN = 'notes.example.com'
export const REFRESHING_LOGIN = '登录中，准备执行'

const QUESTIONS: readonly JobQuestion[] = [
  {
    id: 'names',
    header: '人名',
    question: '记录里出现了几个人的真名，要怎么写？',
    options: [
      { label: '换成代号（推荐）', description: '写成朋友甲、朋友乙' },
      { label: '保留真名', description: '只在你自己的网盘里可见' },
    ],
    multi_select: false,
  },
  {
    id: 'parts',
    header: '还要写进去的',
    question: '除了正文，还可以加上这些。',
    options: [{ label: '每段一句小结（推荐）' }, { label: '下周留意什么' }],
    multi_select: true,
  },
]

export const planQuestions = (questions = [...QUESTIONS]): Step => ({
  text: '等你确认',
  ms: 0,
  tool: 'ask_user',
  work: 'ask',
  wait: { requestId: randomUUID(), kind: 'question', patienceMs: PATIENCE_MS, questions },
})

export const planLogin = (): Step => ({
  text: `登录 ${LOGIN_DOMAIN}`,
  ms: 0,
  tool: 'browser_login',
  work: 'web',
  wait: { requestId: randomUUID(), kind: 'login', patienceMs: PATIENCE_MS },
})

/** Shown after the user's reply to a login request, while the site reacts to it. */
export const LOGIN_REFRESH: Step = { text: REFRESHING_LOGIN, ms: 3000, tool: 'browser_screenshot', work: 'web' }

/** Checks the answers sent by the app: only existing questions and options are accepted. */
export function readAnswers(questions: readonly JobQuestion[], sent: unknown): JobQuestionAnswer[] {
  const given = Array.isArray(sent) ? (sent as Partial<JobQuestionAnswer>[]) : []
  return questions.map(({ id, options = [], multi_select }) => {
    const { selected, custom } = given.find((answer) => answer?.id === id) ?? {}
    const known = options.map(({ label }) => label).filter((label) => selected?.includes(label))
    const text = typeof custom === 'string' ? custom.trim().slice(0, 300) : ''
    return { id, selected: multi_select ? known : known.slice(0, 1), ...(text && { custom: text }) }
  })
}

/** The answers as text for the file, such as "人名：换成代号". */
export const answerTexts = ({ questions = [], answers = [] }: Wait): string[] =>
  answers.map(({ id, selected, custom }) => {
    const said = [...selected.map((label) => label.replace('（推荐）', '')), ...(custom ? [custom] : [])]
    const { header, question } = questions.find((each) => each.id === id)!
    return `${header ?? question}：${said.join('、') || '都可以'}`
  })
