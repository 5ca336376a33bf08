/** 小宝生日三月十二号，提前三天提醒我买礼物 · 我妈生日是 2 月 14 号，别让我忘了 */
import { remember } from '../tools/memoryTools.ts'
import { createTodo } from '../tools/todoTools.ts'
import { dayAfter, dayText } from '../userClock.ts'
import { readAhead } from './readAhead.ts'
import { readWhen } from './readWhen.ts'
import { does, type Hearing, type Reply, type Wish } from './Wish.ts'

const WHOSE = /([^，,。！!；;\s是]{1,12}?)的?(生日|纪念日|忌日)/
const WANTS_TODO = /忘|提醒|提前|告诉我|通知我|叫我|待办/
const DEED = /(?:买|订|送|准备|寄|打)(?!算)[^，,。！!；;吧\s]{1,12}/

function keepBirthday({ text, clock, today }: Hearing): Reply | undefined {
  if (!WANTS_TODO.test(text) || /每年|[?？]|[吗呢]$|(?<!让我|别|不要)忘|过了|[他她]说/.test(text)) return undefined
  const ahead = readAhead(text)
  const { day, time, rest } = readWhen(ahead ? `${ahead.before}，${ahead.after}` : text, clock)
  const [, who = '', what = ''] = WHOSE.exec(rest) ?? []
  if (!day || day < today || !what) return undefined
  const name = `${who.replace(/^(?:提醒|记得|今年|我(?=.{2}))+/, '')}${what}`
  const early = dayAfter(day, -(ahead?.days ?? 0))
  const [deed] = DEED.exec(rest) ?? []
  const title = [early < day ? `${dayText(day)}${name}` : name, deed].filter(Boolean).join('，')
  const kept = does(createTodo, { title, date: early < today ? today : early, time })
  const fact = /记住/.test(text) ? does(remember, { content: `${name}是${dayText(day)}` }).deeds! : []
  return { deeds: [...kept.deeds!, ...fact] }
}

export const birthdayWishes: readonly Wish[] = [{ heard: /生日|纪念日|忌日/, lead: keepBirthday }]
