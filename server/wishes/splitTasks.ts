/** Several things to do in one sentence, or in a list. */

export const VERBS = '买取拿交去给打写做洗还寄约订看收开办查改发倒修换接送退缴付整练跑吃喝浇喂遛回学背读联'
/** "买牛奶、鸡蛋" is one thing: what follows has no verb of its own. */
const ACTION = new RegExp(`^[${VERBS}](?![到见完过])`)
const NUMBERING = /(^|[\s，,；;。：:])(?:\d{1,2}[.、)）]|[①-⑩]|[-*•·])\s*(?=\D)/g
const BETWEEN = new RegExp(`([\\n；;]+|[、，,。]+|(?:然后|还有|以及|[和跟])(?=[${VERBS}]))`)

/** "加个待办，" is no task yet. */
const HEAD = /(?:待办|提醒我|一下|件事)$/

export const isAction = (words: string): boolean => ACTION.test(words)

/** `strip` takes day and hour away, which may stand before the verb. A list has one thing between two marks. */
export function splitTasks(text: string, strip: (part: string) => string, isList = false): string[] {
  const [first = '', ...others] = text.replace(NUMBERING, '$1\n').split(BETWEEN)
  const tasks = [first]
  for (let at = 0; at < others.length; at += 2) {
    const [mark = '', part = ''] = [others[at], others[at + 1]]
    const last = tasks.at(-1)!
    if (!part.trim()) continue
    const isNew = /[\n；;]/.test(mark) || isList || isAction(strip(part).replace(/^(?:还|再|得|要|记得|把)+/, ''))
    if (isNew && strip(last) && !HEAD.test(strip(last)) && !/[：:]\s*$/.test(last)) tasks.push(part)
    else tasks[tasks.length - 1] = last + mark + part
  }
  return tasks
}
