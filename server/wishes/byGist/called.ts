/** 礼拜三出庭要穿西装，送去干洗 · 每天八点喊我吃降压药: what a record is called, among the words around it. */
import { titleIn } from '../../gist/titleIn.ts'
import { tidy } from '../../plugins/finance/billNames.ts'
import { quoted } from '../../steward/wording.ts'
import { VICES } from '../goalWishes.ts'
import { piecesOf } from '../likeliest.ts'
import { readEnd } from '../readEnd.ts'
import type { Told } from '../readTasks.ts'
import { GETS_UP } from '../readWhen.ts'
import { OWN_MOMENT } from '../usualHour.ts'
import type { Deed, Hearing, Reply } from '../Wish.ts'
import { planName } from './planName.ts'
import { ASKS_TO_REMIND, clausesOf, isThing, isTimedApart } from './readPlan.ts'
import { todoName } from './todoName.ts'
import { repeatedName } from './wholeClause.ts'

type Fields = Partial<Record<string, string>>

/** By the tool that makes it: the gist that its titles were learnt for, and the field that holds it. */
const CALLED: Partial<Record<string, readonly [gist: string, field: string]>> = {
  create_todo: ['todo', 'title'],
  create_schedule_task: ['repeat', 'title'],
  create_habit: ['habit', 'name'],
  create_goal: ['goal', 'title'],
  create_finance_record: ['bill', 'description'],
}
/** 高压锅再过十五分钟叫我去关 · 面团发两个小时，到点说一声 */
const SPAN_OVER =
  /再过[\d一二两三四五六七八九十半]{1,3}个?(?:分钟|小时|钟头)后?|([发泡腌炖煮烤晾煲蒸])[\d一二两三四五六七八九十半]{1,3}个?(?:分钟|小时|钟头)(?=[，,]到点)/g
/** 蒙脱石散一天三次 */
const MEDICINE = /^([^，,。\s\d]{2,8}?)(?:每?一?[天日][吃服喝滴喷打抹涂冲]?[两二三四\d][次回顿遍包袋支]|早晚各)/
/**
 * A longer title isn't taken over; the record then keeps the name it had.
 */
const LONGEST = 40
/** 面还有四十分钟就发好，到时候叫我 */
const IS_NAMED = /^(?:看看|不|\d\d:\d\d |[^，：]{2,8}：.*、)|\d月\d+日/
/** 待办：… · “你不饿” */
const IS_GIVEN = /^[^，,。]{1,10}(?<![买带])[：:](?!\d)|[“「"]/
/** 胎动每天早中晚数一次 · 每个月的15和30号记账 */
export const OFTEN =
  /早晚各[一两半\d]?[片粒颗袋支滴次]|一[天日][吃服喝滴喷打抹涂]?[两二三四\d][次回顿遍包袋支][，,]?(?:[早午晚]?[饭餐][前后][吃服喝]?|空腹[吃服喝]?)?|早中晚(?![餐饭])|每个?月的?\d{1,2}(?:[、和，,]\d{1,2})+[号日]/g
const PART_FIRST = /^(?:早上|[上中下]午|晚上)(?=去|[跟和给把带陪])/
/** 交材料（15:00 前） · 买书（报销） */
const BEHIND_NAME = /（(?:[\d:]+ 前|报销)）$/

/**
 * Gives a record a better name, or hands the deed back as it was where the new name would say
 * less. The input is copied and not changed in place. A tool that isn't in CALLED gets an empty
 * title and falls under the same rule.
 */
function call({ tool, input }: Deed, hearing: Hearing): Deed {
  const { words } = hearing
  // 十点来钟
  const spoken = words
    .replace(/(?<=点)(?:来|多)钟/g, '')
    .replace(SPAN_OVER, (_, verb: string) => (verb ? `${verb}好` : ''))
  const [kind = '', field = ''] = CALLED[tool.name] ?? []
  const fields = input as Fields
  const before = fields[field] ?? ''
  // 晚上六点也有一针: the same again keeps its name.
  if (before && hearing.question.includes(quoted(before))) return { tool, input }
  const gist = fields.type === 'income' ? 'income' : kind
  const plan = kind === 'habit' || kind === 'goal' ? planName(hearing, kind, before) : undefined
  // 一年跑满一千公里，帮我记个目标: the form of the words has read no end.
  const ahead = clausesOf(words).filter((each) => !/(?<!要|得|能)[了过]$/.test(each))
  const end = kind === 'goal' && !fields.targetDate ? readEnd(hearing, ahead.join('，')).targetDate : undefined
  if (plan) return { tool, input: { ...fields, [field]: plan, ...(end && { targetDate: end }) } }
  const isOpen = kind && !IS_NAMED.test(before) && !(before === '起床' && GETS_UP.test(words))
  const told = spoken.replace(OFTEN, '')
  const nameOf = { todo: () => todoName(spoken, hearing), repeat: () => repeatedName(told) }[kind]
  const learnt = isOpen ? (nameOf?.() ?? titleIn(told, gist)) : ''
  // 少抽烟，三个月内戒掉
  const [vice] = /^戒[掉了]?$/.test(learnt) ? VICES.flatMap(([name]) => name.exec(words) ?? []) : []
  // 每月15号提醒我还信用卡
  const own =
    /^我(?=[还去交买回])/.test(learnt) && /[醒叫喊催]我[还去交买回]/.test(words)
      ? learnt.slice(1)
      : learnt.replace(/^([^，]{1,8})，([吃喝])$/, '$2$1')
  const bare = kind === 'todo' && fields.time ? own.replace(OWN_MOMENT, '') : own
  const [, medicine] = kind === 'repeat' ? (MEDICINE.exec(words) ?? []) : []
  // The first that applies wins: the name of a medicine, the vice to give up, the tidied name of a
  // bill, and then the plain title.
  const title = medicine ? medicine : vice ? `戒${vice}` : kind === 'bill' ? tidy(learnt, words) : bare
  // 回顾这一周 says more than 回顾.
  const isCut =
    kind === 'bill'
      ? // 去菜，排骨和青菜
        (before.length > 1 && title.includes('，') && title.split('，').includes(before)) ||
        // 闲鱼卖了个吉他 rather than 鱼卖了个吉他
        (/^[^买发进付交]/.test(before) && before.endsWith(title) && before.length - title.length === 1)
      : // 再加个酱油
        (/^[买带]/.test(before) && /^(?:再|还|加|清单)/.test(title) && title.endsWith(before.slice(1))) ||
        (before.startsWith(title) && before.length - title.length < 4)
  // 十点四十有个面试，十点十分提醒我下楼
  const isAsked =
    // 今年六月要考科目二，每天晚上七点提醒我看视频
    (isTimedApart(words) || (kind === 'repeat' && title.includes('，'))) &&
    words.includes(`我${before}`) &&
    before.length < 13 &&
    piecesOf(before).length > 1 &&
    !/[他她它这那]/.test(before)
  // A title needs two characters, except for a bill that had no name at all, where one will do.
  if (
    isCut ||
    isAsked ||
    title.length < (kind === 'bill' && !before ? 1 : 2) ||
    title.length > LONGEST ||
    !isThing(title)
  )
    return { tool, input }
  // 下午去除草 tells as much of the hour as is known.
  const [part = ''] = (kind === 'todo' && !fields.time && PART_FIRST.exec(before)) || []
  // The new title keeps what the old name carried around it: the part of the day in front, and a
  // deadline or 报销 in brackets behind.
  const named = (title.startsWith(part) ? '' : part) + title + (BEHIND_NAME.exec(before)?.[0] ?? '')
  // The requirement repeats the title, so it is rewritten along with it, but not added where there
  // was none.
  return {
    tool,
    input: { ...fields, [field]: named, ...(fields.requirement && { requirement: `提醒我${title}` }) },
  }
}

/** 孙女六号满周岁，三号提醒我去买长命锁: of several, the one that is to be reminded of rings, though no hour is named. */
function ringing({ tool, input }: Deed, { words, today }: Hearing): Deed {
  // `search` ignores the position that a global pattern remembers, so the shared pattern can be
  // used on one clause after another.
  const asked = clausesOf(words).filter((clause) => clause.search(ASKS_TO_REMIND) >= 0)
  // The last four characters are compared, because the front of a title may differ from the
  // clause: 去买长命锁 is found by 买长命锁.
  const isAsked = ({ title }: Told) => asked.some((clause) => clause.includes(title.slice(-4)))
  const { todos } = input as { todos: Told[] }
  // An hour that was named stays as it is, and nothing due today gets one, since nine o'clock may
  // have passed.
  const timed = todos.map((todo) =>
    !todo.time && (todo.date ?? today) > today && isAsked(todo) ? { ...todo, time: '09:00' } : todo,
  )
  return { tool, input: { todos: timed } }
}

/** 我先睡会儿，下午四点叫我 */
const NAP = /^(?:[我先再就]|刚下夜班，)*[睡眯躺歇](?:一?会儿?|一下|一觉)?$|^刚?下夜?班$/

/**
 * Gives an empty text without a deed or a title, so that the callers can compare without a check.
 */
const titleOf = ({ deeds = [] }: Reply) => (deeds[0]?.input as Fields | undefined)?.title ?? ''

/** 「练车」要放进待办吗？ names it, too. */
function calledInOffer(reply: Reply, offered: Reply, hearing: Hearing): Reply {
  // 到时提醒你「老婆生日」吗？ was named by what it is.
  if (offered.deeds?.[0]?.tool.name !== 'create_todo' || !reply.question?.includes('待办')) return reply
  // The offered reply goes through the same naming as one that is done at once.
  const wanted = called(offered, hearing)
  // 高铁，到南京南
  if (titleOf(offered).startsWith(titleOf(wanted))) return reply
  // The question quotes the name, so both must change together. The replacement is a function
  // because a $ in a title would otherwise be read as a pattern.
  return {
    ...reply,
    wanted,
    question: reply.question?.replace(quoted(titleOf(offered)), () => quoted(titleOf(wanted))),
  }
}

/** Several of them were told apart already. */
export function called(reply: Reply, hearing: Hearing): Reply {
  const [deed, ...others] = reply.deeds ?? []
  if (reply.wanted) return calledInOffer(reply, reply.wanted, hearing)
  if (deed?.tool.name === 'create_todos') return { ...reply, deeds: [ringing(deed, hearing), ...others] }
  if (!deed || others.length || IS_GIVEN.test(hearing.words)) return reply
  const { tool, input } = call(deed, hearing)
  const isNap = NAP.test((input as Fields).title ?? '')
  // Whoever asks to be called after a nap is to get up then, so the title becomes 起床 and not the
  // nap.
  return { ...reply, deeds: [{ tool, input: isNap ? { ...(input as Fields), title: '起床' } : input }] }
}
