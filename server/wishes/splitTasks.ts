/** Several things to do in one sentence, or in a list. */
import { DAY, HOUR, PART_OF_HOUR } from './phrases.ts'

export const VERBS =
  '买取拿交去给打写做洗还寄约订看收开办查改发倒修换接送退缴付整练跑吃喝浇喂遛回学背读联聊谈拍选租搬填签录画陪逛骑爬抢续'
/** "买牛奶、鸡蛋" is one thing: what follows has no verb of its own. */
const ACTION = new RegExp(`^(?!约了)[${VERBS}](?![到见完过始]|件码|衣[液粉]|发水|洁精|面奶|手液)`)
const NUMBERING = /(^|[\s，,；;。：:])(?:\d{1,2}[.、)）]|[①-⑩]|[-*•·])\s*(?=\D)/g
const BETWEEN = new RegExp(`([\\n；;]+|[、，,。]+|(?:然后|还有|以及|[和跟])(?=[${VERBS}]))`)

/** 两点到四点自习，晚上七点吃火锅: each has an hour of its own, but not 四点结束. */
const OWN_HOUR = new RegExp(`${HOUR}(?!.{0,3}(?:结束|散会|下课|完事|之?前|以前))`)

/** 下午开会，晚上健身 */
const OWN_PART = new RegExp(`(?:^|[：:天一二三四五六日])${PART_OF_HOUR}`)

/** 周六小夜，周日休息 */
const OWN_DAY = new RegExp(`(?:^|[：:])\\s*(?:${DAY})`)

/** "加个待办，" is no task yet. */
const HEAD = /(?:待办|提醒我|一下|[件个]事儿?|加一?[个条件])$/

export const isAction = (words: string): boolean => ACTION.test(words)

/** `strip` takes day and hour away, which may stand before the verb. A list has one thing between two marks. */
export function splitTasks(text: string, strip: (part: string) => string, isList = false): string[] {
  const [first = '', ...others] = text.replace(NUMBERING, '$1\n').split(BETWEEN)
  const tasks = [first]
  for (let at = 0; at < others.length; at += 2) {
    const [mark = '', part = ''] = [others[at], others[at + 1]]
    const last = tasks.at(-1)!
    if (!part.trim()) continue
    const words = strip(part).replace(/^(?:还|再|得|要|记得|把|提醒我)+/, '')
    const hasOwnHour =
      words.length > 1 && [OWN_HOUR, OWN_PART, OWN_DAY].some((own) => [last, part].every((each) => own.test(each)))
    const isNew = /[\n；;]/.test(mark) || isList || hasOwnHour || isAction(words)
    if (isNew && strip(last) && !HEAD.test(strip(last)) && !/[：:]\s*$/.test(last)) tasks.push(part)
    else tasks[tasks.length - 1] = last + mark + part
  }
  return tasks
}
