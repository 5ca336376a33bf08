/**
 * Two questionnaires, about depression (PHQ-9) and anxiety (GAD-7). The server returns the total with its level and
 * advice, and never stores or logs the answers.
 */
import { Hono } from 'hono'
import { badRequest, notFound } from '../http/errors.ts'
import { readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'

const OPTIONS = ['完全不会', '好几天', '一半以上的天数', '几乎每天'].map((label, value) => ({ value, label }))

interface Band {
  /** The highest total of this level. */
  upTo: number
  severity: string
  recommendation: string
}

interface Questionnaire {
  items: readonly string[]
  bands: readonly Band[]
  /** Any answer above "not at all" to this item calls for immediate help, whatever the total. */
  urgentItem?: number
}

const URGENT =
  '你提到了不如死掉或伤害自己的念头。请现在就告诉一位你信任的人，或拨打心理援助热线 12356，全天都有人接听。如果有马上发生的危险，请拨打 120 或 110。'

const QUESTIONNAIRES: Readonly<Record<string, Questionnaire>> = {
  phq9: {
    items: [
      '做事时提不起劲或没有兴趣',
      '感到心情低落、沮丧或绝望',
      '入睡困难、睡不安稳或睡得过多',
      '感觉疲倦或没有活力',
      '食欲不振或吃得太多',
      '觉得自己很糟，或觉得自己很失败，让自己或家人失望',
      '很难集中精神做事，例如看报纸或看电视',
      '动作或说话慢到别人已经察觉，或者正好相反，烦躁不安、动来动去比平常多',
      '有不如死掉或用某种方式伤害自己的念头',
    ],
    urgentItem: 8,
    bands: [
      { upTo: 4, severity: '没有明显的抑郁', recommendation: '照现在的节奏生活就好。觉得累的时候，早一点休息。' },
      {
        upTo: 9,
        severity: '轻度',
        recommendation: '先把睡眠稳住，每天出门走一走，两周后可以再测一次。如果更难受了，找信任的人或专业的人聊聊。',
      },
      { upTo: 14, severity: '中度', recommendation: '建议约一次心理咨询，或去医院的心理科看看，也让身边的人知道。' },
      { upTo: 19, severity: '中重度', recommendation: '建议尽快去医院的精神科或心理科，请医生评估并给出治疗。' },
      { upTo: 27, severity: '重度', recommendation: '请这几天就去医院的精神科或心理科，并请一位亲近的人陪你去。' },
    ],
  },
  gad7: {
    items: [
      '感觉紧张、焦虑或急切',
      '不能停止或控制担忧',
      '对各种各样的事情担忧过多',
      '很难放松下来',
      '由于不安而无法静坐',
      '变得容易烦恼或急躁',
      '感到似乎将有可怕的事情发生而害怕',
    ],
    bands: [
      { upTo: 4, severity: '没有明显的焦虑', recommendation: '照现在的节奏生活就好。紧张的时候，慢慢呼几口气。' },
      {
        upTo: 9,
        severity: '轻度',
        recommendation: '每天留一段时间做呼吸练习，少喝咖啡和浓茶，两周后可以再测一次。',
      },
      { upTo: 14, severity: '中度', recommendation: '建议约一次心理咨询，或去医院的心理科看看，也让身边的人知道。' },
      { upTo: 21, severity: '重度', recommendation: '建议尽快去医院的精神科或心理科，请医生评估并给出治疗。' },
    ],
  },
}

function questionnaire(type: string): Questionnaire {
  const known = new Map(Object.entries(QUESTIONNAIRES)).get(type)
  if (!known) throw notFound('量表')
  return known
}

const itemId = (type: string, at: number) => `${type}-${at + 1}`

export const assessmentRoutes = () =>
  new Hono<SignedIn>()
    .get('/assessment/:type', (c) => {
      const type = c.req.param('type')
      const { items } = questionnaire(type)
      return c.json(items.map((text, at) => ({ id: itemId(type, at), text: `过去两周，${text}`, options: OPTIONS })))
    })
    .post('/assessment/:type', async (c) => {
      const type = c.req.param('type')
      const { items, bands, urgentItem } = questionnaire(type)
      const { answers } = await readBody<{ answers?: Record<string, unknown> }>(c)
      const values = items.map((_, at) => OPTIONS.find(({ value }) => value === answers?.[itemId(type, at)])?.value)
      if (!values.every((value) => value !== undefined)) throw badRequest('还有题目没有回答')
      const score = values.reduce((sum, value) => sum + value, 0)
      const { severity, recommendation } = bands.find(({ upTo }) => score <= upTo)!
      const isUrgent = urgentItem !== undefined && values[urgentItem]! > 0
      return c.json({ score, severity, recommendation: isUrgent ? URGENT : recommendation })
    })
