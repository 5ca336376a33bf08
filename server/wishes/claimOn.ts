/** 陈生差我460，找他要: it's settled when he has paid. */
import type { Todo } from '../resources/todos.ts'
import { isReminder } from '../tools/remindBefore.ts'
import type { Hearing } from './Wish.ts'

const IS_CLAIM = /[差欠]我?|[找跟向问].{1,6}[要讨拿]|催|[要收讨].{0,6}[钱款账租]|还(?:我|钱)|借/
/** 陈生把钱给了 · 老周终于还了两百 */
const PAYER =
  /(?:^|[，,。！!])(?:刚才?|今天|昨天|早上|中午|下午|晚上|那个)*([^，,。\d\s我]{1,4}?)(?:那边?|刚才?|今天|终于|总算|已经|也|都|把?(?:钱|账|尾款|货款|房租))*(?:给|还|转|付|结|打)[^没]{0,4}(?:了|我)/

export const payerIn = (words: string): string => PAYER.exec(words)?.[1] ?? ''

export function claimOn(hearing: Hearing, words: string): Todo | undefined {
  const who = payerIn(words)
  return who.length > 1
    ? hearing.todos().find((todo) => !isReminder(todo) && todo.title.includes(who) && IS_CLAIM.test(todo.title))
    : undefined
}
