/** The experts who discuss goals: which of them belong to the team of a goal, and what they say without a model. */
import { notFound } from '../http/errors.ts'
import type { Goal } from '../resources/goals.ts'

interface Expert {
  id: string
  name: string
  title: string
  avatar: string | null
  isCore: boolean
  domain: string
  description: string
  tags: string[]
  /** The expert joins the team of a goal that contains one of these words. */
  calledBy?: RegExp
  /** What the expert says about the next step. */
  view: (step: string) => string
}

const expert = (fields: Omit<Expert, 'avatar' | 'isCore'>): Expert => ({ avatar: null, isCore: false, ...fields })

const STEWARD: Expert = {
  ...expert({
    id: 'steward',
    name: '小汐',
    title: '目标管家',
    domain: '计划与陪伴',
    description: '记得你说过的话，把大目标拆成今天做得到的小事。',
    tags: ['计划', '复盘'],
    view: (step) => `先把「${step}」放进这周的待办，每次只做半小时。`,
  }),
  isCore: true,
}

const EXPERTS: readonly Expert[] = [
  expert({
    id: 'health',
    name: '陈屿',
    title: '运动康复师',
    domain: '健康',
    description: '相信身体会记住每一次温和的开始。',
    tags: ['跑步', '睡眠', '饮食'],
    calledBy: /跑|健身|运动|减重|瘦|睡|健康|游泳|瑜伽/,
    view: (step) => `「${step}」之前先定一个不会累的量，连续两周再加。`,
  }),
  expert({
    id: 'learning',
    name: '许念',
    title: '学习方法顾问',
    domain: '学习',
    description: '帮人找到学得进去的节奏。',
    tags: ['阅读', '语言', '考试'],
    calledBy: /学|读|书|考|英语|日语|课/,
    view: (step) => `把「${step}」讲给一个朋友听，讲不清的地方就是下一步。`,
  }),
  expert({
    id: 'career',
    name: '周禾',
    title: '项目教练',
    domain: '工作',
    description: '喜欢把难事排成一张清单。',
    tags: ['项目', '沟通'],
    calledBy: /工作|项目|访谈|客户|产品|升职|面试|创业/,
    view: (step) => `「${step}」需要别人配合的部分，今天就先约时间。`,
  }),
  expert({
    id: 'life',
    name: '林知秋',
    title: '生活整理师',
    domain: '生活',
    description: '一个角落一个角落来，不赶时间。',
    tags: ['收纳', '习惯'],
    view: (step) => `给「${step}」选一个固定的时间和地方，做完就停。`,
  }),
]
export const EXPERT_LIBRARY: readonly Expert[] = [STEWARD, ...EXPERTS]

export const findExpert = (id: string): Expert => {
  const found = EXPERT_LIBRARY.find((each) => each.id === id)
  if (!found) throw notFound('专家')
  return found
}

export const baseTeamOf = ({ title, description }: Goal): Expert[] => [
  STEWARD,
  EXPERTS.find(({ calledBy }) => calledBy?.test(title + (description ?? ''))) ?? findExpert('life'),
]

const asMember = ({ id, name, title, isCore }: Expert) => ({ id, name, title, role: isCore ? 'steward' : 'expert' })

/** `base` contains 小汐 and the expert who fits the goal best. `residents` are experts whom the user has added. */
export const teamOf = (goal: Goal) => ({
  base: baseTeamOf(goal).map(asMember),
  residents: (goal.residentIds ?? []).map((id) => asMember(findExpert(id))),
})

export const membersOf = (goal: Goal): Expert[] => [...baseTeamOf(goal), ...(goal.residentIds ?? []).map(findExpert)]

export const topicOf = ({ title }: Goal): string => `怎样推进「${title}」`

/**
 * Invents a discussion of the experts. `discussGoal` replaces the invented opinions and decisions with those of the
 * model. Without a model, the app offers users no discussions. The invented one is only for tests and for the sample
 * card `#card team`.
 */
export function inventDiscussion(goal: Goal) {
  const members = membersOf(goal)
  const open = goal.keyResults.filter(({ completed }) => !completed)
  const done = goal.keyResults.length - open.length
  const step = open[0]?.text || goal.title
  return {
    status: 'pending',
    participants: members.map((each) => ({ ...asMember(each), isDynamic: false })),
    resolution: {
      summary: open.length
        ? `${goal.keyResults.length} 项关键成果完成了 ${done} 项，接下来先做「${step}」。`
        : `「${goal.title}」${done ? '的关键成果都完成了，可以准备复盘' : '还没有关键成果，先写下第一项'}。`,
      advice: '一次只推进一项，做完再看下一项。',
      actions: open.map(({ text }) => ({ title: `为「${text}」安排一个半小时`, kr: text })),
      expertViews: members.map(({ id, name, title, view }) => ({ id, name, title, view: view(step) })),
    },
  }
}
